#include "module/app/world-protocol/ForeignMessage.h"

#include <google/protobuf/message.h>

#include <algorithm>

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

void CutField(Message& message, const FieldDescriptor* field) {
    const Reflection& fields = *message.GetReflection();
    switch (field->cpp_type()) {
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
