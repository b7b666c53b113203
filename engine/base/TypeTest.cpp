/*
 * Tests lookup by name and access through bases, on a small family where one class has two bases
 * and two classes share a short name.
 */
#include "engine/base/Type.h"

#include <gtest/gtest.h>

#include "engine/base/Record.h"

namespace Zoo {

struct Animal {
    virtual ~Animal() = default;
    int legs = 4;
    std::string heard;
    void Hear(const std::string& text) { heard += text; }
    void Grow(int more) { legs += more; }
    void Rest() { heard = "zzz"; }
};
// As the second base it doesn't begin at the start of a `Duck`, so `depth` is read correctly only
// with the base's offset added.
struct Swimmer {
    virtual ~Swimmer() = default;
    float depth = 1;
};
struct Duck : Animal, Swimmer {
    // Not virtual: which `Rest` runs is decided by the lookup by name.
    void Rest() { heard = "quack"; }
};
struct Pond {
    struct Duck {};
};

}  // namespace Zoo

ENGINE_RECORD(Zoo::Animal, legs, heard)
ENGINE_CALLS(Zoo::Animal, Hear, Grow, Rest)
ENGINE_RECORD(Zoo::Swimmer, depth)
ENGINE_RECORD(Zoo::Duck)
ENGINE_CALLS(Zoo::Duck, Rest)
ENGINE_TYPE(Zoo::Pond::Duck, "Zoo.Pond+Duck")

namespace engine {
namespace {

TEST(Type, IsFoundByItsNames) {
    EXPECT_EQ(NameOf<Zoo::Animal>(), "Zoo.Animal");
    EXPECT_EQ(ShortNameOf<Zoo::Pond::Duck>(), "Duck");
    EXPECT_EQ(Type::Find("Zoo.Duck"), &TypeOf<Zoo::Duck>());
    EXPECT_EQ(Type::Find("Animal"), &TypeOf<Zoo::Animal>());
    EXPECT_EQ(Type::Find("Duck"), nullptr);  // two have it
    EXPECT_TRUE(IsA(typeid(Zoo::Duck), typeid(Zoo::Swimmer)));
    EXPECT_FALSE(IsA(typeid(Zoo::Animal), typeid(Zoo::Duck)));
}

TEST(Type, ReachesFieldsAndOperationsOfAllItsBases) {
    Zoo::Duck duck;
    // `Duck` lists no field itself; these come from its bases in the order of their declaration.
    EXPECT_EQ(ToJson(duck).Write(), R"({"legs":4,"heard":"","depth":1})");
    // The value is a `const char*`, and 2.0F below is a float for an int: both are converted,
    // giving 4 + 2 = 6 legs.
    EXPECT_TRUE(CallOperation(typeid(duck), &duck, "Hear", std::any("splash")));
    EXPECT_TRUE(CallOperation(typeid(duck), &duck, "Grow", std::any(2.0F)));
    EXPECT_EQ(duck.heard, "splash");
    EXPECT_EQ(duck.legs, 6);
    CallOperation(typeid(duck), &duck, "Rest");
    // "zzz" would mean that the base's operation had been taken.
    EXPECT_EQ(duck.heard, "quack");
    EXPECT_FALSE(CallOperation(typeid(duck), &duck, "Fly"));
    // A missing value is refused just as one of the wrong type is.
    EXPECT_THROW(CallOperation(typeid(duck), &duck, "Grow"), std::invalid_argument);
    EXPECT_THROW(CallOperation(typeid(duck), &duck, "Grow", std::any(std::string("x"))),
                 std::invalid_argument);
}

}  // namespace
}  // namespace engine
