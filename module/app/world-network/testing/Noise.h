/*
 * Makes random events to try out whatever receives them. Event picks a kind and fills the payload
 * that belongs to it by walking the message's descriptor, so new fields are covered without
 * changes here. Most values are small or come from the given words, so that they get past first
 * checks and meet real things; the rest are extremes. All choices are drawn from one seeded
 * generator, so an added or moved draw changes everything after it for the same seed.
 */
#pragma once

#include <limits>
#include <span>
#include <string>

#include "engine/base/Random.h"
#include "module/app/world-protocol/EventKinds.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

/// What a broken or malicious peer may send: messages of the right form with anything in them.
class Noise {
public:
    /// `words` are texts that mean something to the receiver: users, things of the map, items.
    Noise(uint64_t seed, std::span<const char* const> words) : random(seed), words_(words) {}

    qwpb::DivisionEvent Event() {
        const auto* kinds = qwpb::EventType_descriptor();
        // Picks by position in the enum and then takes the number, so gaps between the numbers
        // don't matter. The upper bound of Range is exclusive.
        auto kind = qwpb::EventType(kinds->value(random.Range(0, kinds->value_count()))->number());
        return Event(kind);
    }
    // The sender and time are random too, and may be empty or not a number.
    qwpb::DivisionEvent Event(qwpb::EventType kind) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(Text());
        event.set_ts(Number());
        const auto* payload = event.GetDescriptor()->FindFieldByNumber(EventKinds::Payload(kind));
        // A kind without a payload field gives null here. For the others, about one event in
        // twenty goes without its payload, as the receiver can't count on it.
        if (payload && random.Range(0, 20)) Fill(event, *payload, 0);
        return event;
    }
    // Sets about three in four fields, leaving the others as they were, so that missing ones are
    // tried as well. It can be used on any message, not just events.
    void Fill(google::protobuf::Message& message, int depth = 0) {
        const auto* type = message.GetDescriptor();
        for (int i = 0; i < type->field_count(); ++i) {
            if (random.Range(0, 4)) Fill(message, *type->field(i), depth);
        }
    }

    engine::SeededRandom random;

private:
    using Field = google::protobuf::FieldDescriptor;

    template <typename T>
    T Whole() {
        using Limits = std::numeric_limits<T>;
        // For unsigned types T(-1) is the maximum again.
        const T odd[] = {Limits::min(), Limits::max(), T(-1), T(1000)};
        // About three in four are 0 to 4, which often are valid indices, counts or enum values.
        return random.Range(0, 4) ? T(random.Range(0, 5)) : odd[random.Range(0, 4)];
    }
    double Number() {
        using Limits = std::numeric_limits<double>;
        // NaN fails every comparison, so a range check written the wrong way round lets it
        // through.
        const double odd[] = {Limits::quiet_NaN(), Limits::infinity(), -Limits::infinity(), 1e300,
                              -1e30};
        return random.Range(0, 4) ? random.Range(-9.0F, 9.0F) : odd[random.Range(0, 5)];
    }
    std::string Text() {
        // Cases 0 to 3 come up about once in forty each. The other 36 take one of the words, of
        // which there must be at least one.
        switch (random.Range(0, 40)) {
            case 0: return std::string(100'000, 'W');
            case 1: return "<size=9999><b>{0}%s%n\n\t../../..";
            case 2: return "-99999999999999999999";
            case 3: return "";
            default: return words_[size_t(random.Range(0, int(words_.size())))];
        }
    }
    void Fill(google::protobuf::Message& message, const Field& field, int depth) {
        constexpr int deepest = 6;
        const auto& access = *message.GetReflection();
        // A repeated field mostly gets 0 to 3 elements, and about once in thirty up to 299. Others
        // are set once.
        int count = field.is_repeated() ? random.Range(0, random.Range(0, 30) ? 4 : 300) : 1;
        // Ends the recursion for messages that contain themselves. Fields are filled at depths 0
        // to 6; a message at depth 7 is still created but stays empty.
        if (depth > deepest) return;
        for (int i = 0; i < count; ++i) {
            // Takes the adding and the setting method of the same type and uses the one that fits
            // the field, as reflection doesn't allow either on the wrong kind.
            auto put = [&](auto add, auto set, const auto& value) {
                field.is_repeated() ? (access.*add)(&message, &field, value)
                                    : (access.*set)(&message, &field, value);
            };
            using Access = google::protobuf::Reflection;
            switch (field.cpp_type()) {
                case Field::CPPTYPE_INT32:
                    put(&Access::AddInt32, &Access::SetInt32, Whole<int32_t>());
                    break;
                case Field::CPPTYPE_INT64:
                    put(&Access::AddInt64, &Access::SetInt64, Whole<int64_t>());
                    break;
                case Field::CPPTYPE_UINT32:
                    put(&Access::AddUInt32, &Access::SetUInt32, Whole<uint32_t>());
                    break;
                case Field::CPPTYPE_UINT64:
                    put(&Access::AddUInt64, &Access::SetUInt64, Whole<uint64_t>());
                    break;
                case Field::CPPTYPE_DOUBLE:
                    put(&Access::AddDouble, &Access::SetDouble, Number());
                    break;
                case Field::CPPTYPE_FLOAT:
                    put(&Access::AddFloat, &Access::SetFloat, float(Number()));
                    break;
                case Field::CPPTYPE_BOOL:
                    put(&Access::AddBool, &Access::SetBool, random.Range(0, 2) == 1);
                    break;
                case Field::CPPTYPE_ENUM:
                    // Enums are set by number, so values that no constant has are possible, such
                    // as the largest int32.
                    put(&Access::AddEnumValue, &Access::SetEnumValue, Whole<int32_t>());
                    break;
                // Bytes fields come here as well, since protobuf gives them the same C++ type.
                case Field::CPPTYPE_STRING: {
                    std::string text = Text();
                    field.is_repeated() ? access.AddString(&message, &field, text)
                                        : access.SetString(&message, &field, text);
                    break;
                }
                case Field::CPPTYPE_MESSAGE:
                    // Both calls make the message present in its parent, even if none of its own
                    // fields get set.
                    Fill(field.is_repeated() ? *access.AddMessage(&message, &field)
                                             : *access.MutableMessage(&message, &field),
                         depth + 1);
                    break;
            }
        }
    }

    std::span<const char* const> words_;
};

}  // namespace VezeZurozu::Net
