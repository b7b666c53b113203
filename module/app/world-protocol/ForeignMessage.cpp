#include "module/app/world-protocol/ForeignMessage.h"

#include <google/protobuf/message.h>

#include <algorithm>
#include <cmath>
#include <span>

#include "module/QUVELO/wardrobe/Foreign.h"

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;
using Quvelo::Foreign;

struct Text {
    /// How its full name ends.
    std::string_view field;
    Foreign::Words most;
};
/// In all messages that have such a field; the first that fits counts.
constexpr Text texts[] = {
    // The booths call so what users call themselves.
    {"ShootingRange.NickName", Foreign::Name},
    {"ShootingRangeInfo.NickName", Foreign::Name},
    {".NickName", Foreign::NickName},
    {".QuveloName", Foreign::Name},
    {".Name", Foreign::Name},
    {".name", Foreign::Name},
    {".WorldRecordUserName", Foreign::Name},
    {".Title", Foreign::Title},
    {".Tags", Foreign::Tag},
    {".ProfileMessage", Foreign::Profile},
    {".Chat", Foreign::Said},
    {".message", Foreign::Notice},
};

struct Most {
    /// As above.
    std::string_view field;
    double most;
};
/// Moments in seconds or milliseconds are far below.
constexpr double never = 1e15;
/// One that lies further from zero, or is none at all, counts as 0; a moment that never comes is only far away.
constexpr Most numbers[] = {
    // Whoever is put at a place that no map reaches is out of the world for good.
    {".Vector.X", 1e6},
    {".Vector.Y", 1e6},
    {".Vector.Z", 1e6},
    // Games show them as whole numbers.
    {".Score", 1e9},
    {"", never},
};
/// Whatever comes after so many is left out.
constexpr Most lists[] = {{".RoomInfo.Tags", 10}, {"", 10'000}};

double MostOf(std::span<const Most> rows, const FieldDescriptor* field) {
    return std::ranges::find_if(
               rows, [field](const Most& row) { return field->full_name().ends_with(row.field); })
        ->most;
}

template <typename T>
void BoundNumber(Message& message, const FieldDescriptor* field,
                 T (Reflection::*get)(const Message&, const FieldDescriptor*) const,
                 void (Reflection::*set)(Message*, const FieldDescriptor*, T) const) {
    // No list of numbers is ever sent by a client.
    if (field->is_repeated()) return;
    const Reflection& fields = *message.GetReflection();
    const auto number = double((fields.*get)(message, field));
    const double most = MostOf(numbers, field);
    if (std::abs(number) <= most) return;
    const bool isMoment = std::is_same_v<T, double> && most == never && number > 0;
    (fields.*set)(&message, field, isMoment ? T(never) : T());
}

void CutField(Message& message, const FieldDescriptor* field) {
    const Reflection& fields = *message.GetReflection();
    if (field->is_repeated()) {
        const auto most = int(MostOf(lists, field));
        while (fields.FieldSize(message, field) > most) fields.RemoveLast(&message, field);
    }
    switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_FLOAT:
            return BoundNumber(message, field, &Reflection::GetFloat, &Reflection::SetFloat);
        case FieldDescriptor::CPPTYPE_DOUBLE:
            return BoundNumber(message, field, &Reflection::GetDouble, &Reflection::SetDouble);
        case FieldDescriptor::CPPTYPE_MESSAGE:
            if (!field->is_repeated()) return CutForeign(*fields.MutableMessage(&message, field));
            for (int i = 0; i < fields.FieldSize(message, field); i++)
                CutForeign(*fields.MutableRepeatedMessage(&message, field, i));
            return;
        case FieldDescriptor::CPPTYPE_STRING: {
            const auto text = std::ranges::find_if(texts, [field](const Text& each) {
                return field->full_name().ends_with(each.field);
            });
            if (text == std::end(texts)) return;
            const auto cut = [text](const std::string& said) {
                return Foreign::Cut(said, text->most);
            };
            if (!field->is_repeated())
                return fields.SetString(&message, field, cut(fields.GetString(message, field)));
            for (int i = 0; i < fields.FieldSize(message, field); i++)
                fields.SetRepeatedString(&message, field, i,
                                         cut(fields.GetRepeatedString(message, field, i)));
            return;
        }
        default: return;
    }
}

}  // namespace

void CutForeign(Message& message) {
    std::vector<const FieldDescriptor*> set;
    message.GetReflection()->ListFields(message, &set);
    for (const FieldDescriptor* field : set) CutField(message, field);
}
