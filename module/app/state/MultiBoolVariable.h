#pragma once

#include <string>
#include <vector>

#include "module/app/state/SharedVariable.h"

namespace VezeZurozu::Net {

/// What several conditions come to, from left to right: "AND" binds no stronger than "OR".
class MultiBoolVariable : public BoolVariable {
public:
    enum class OPERATOR : int32_t {
        /// Forgets what came before.
        INITIAL,
        AND,
        OR,
    };
    struct Condition {
        OPERATOR opeator = OPERATOR::INITIAL;
        engine::Shared<BoolVariable> value;
        bool invertValue = false;
    };
    std::vector<Condition> conditions;

    /// True without conditions. Each one is asked, which `told` gets to hear: "A=True&&B=False".
    static bool Evaluate(const std::vector<Condition>& conditions, std::string* told = nullptr);
    /// "A AND NOT B OR C".
    static std::string Describe(const std::vector<Condition>& conditions);

    /// What is true now.
    const bool& value() override;
    std::string debugString() override { return Describe(conditions); }

protected:
    void Follow(const engine::Tracked& watch) override;

private:
    /// Apart from the value that listeners were told, else a reader would keep them from hearing the next.
    bool now_ = true;
};

}  // namespace VezeZurozu::Net
