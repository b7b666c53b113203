/*
 * Packs a key and mixed values into one message, and hands the messages that arrive to listeners.
 * The first item is a header that carries the key; the values follow, one item each, and a vector
 * takes three. Reading moves a single index through the items, so values must be asked for in the
 * order of adding. An arriving message goes to the general listeners, then to the sender's, then
 * to the key's, with the index set back in between.
 */
#include "module/app/world-network/events/BroadcastEvent.h"

#include <limits>

#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;

// Types and Take exist once, in the base. Both classes inherit them and differ in their name and
// in Send.
CHANNEL_OF_BOTH(BroadcastEvent)

// --- Values ----------------------------------------------------------------------------------------

namespace {
constexpr char header[] = "$HEADER";
}

DataBuilder::DataBuilder(const std::string& key) : message_(std::make_unique<qwpb::Broadcasts>()) {
    SetKey(key);
}
DataBuilder::DataBuilder(const qwpb::DivisionEvent& event)
    : message_(std::make_unique<qwpb::Broadcasts>(event.broadcastdata())) {}
// Defined here, where Broadcasts is complete, as unique_ptr needs in order to delete it.
DataBuilder::~DataBuilder() = default;

std::string DataBuilder::Key() const {
    return message_->items().empty() ? "" : message_->items(0).key();
}
void DataBuilder::SetKey(const std::string& key) {
    message_->clear_items();
    qwpb::Variant& item = *message_->add_items();
    item.set_key(key);
    item.set_svalue(header);
}
void DataBuilder::Reset(bool indexOnly) {
    index_ = 0;
    if (!indexOnly) message_->clear_items();
}
DataBuilder& DataBuilder::CopyFrom(const qwpb::DivisionEvent& event) {
    index_ = 0;
    *message_ = event.broadcastdata();
    return *this;
}

DataBuilder& DataBuilder::AddString(const std::string& value) {
    message_->add_items()->set_svalue(value);
    return *this;
}
DataBuilder& DataBuilder::AddInt(int32_t value) {
    message_->add_items()->set_nvalue(value);
    return *this;
}
DataBuilder& DataBuilder::AddFloat(float value) {
    message_->add_items()->set_fvalue(value);
    return *this;
}
DataBuilder& DataBuilder::AddDouble(double value) {
    message_->add_items()->set_f64value(value);
    return *this;
}
DataBuilder& DataBuilder::AddBytes(const std::string& bytes) {
    message_->add_items()->set_bytesvalue(bytes);
    return *this;
}
DataBuilder& DataBuilder::AddVector3(const engine::Vector3& value) {
    return AddFloat(value.x).AddFloat(value.y).AddFloat(value.z);
}

bool DataBuilder::Validate() {
    int count = message_->items_size();
    // With a key and one int, count is 2: the index steps from 0 to 1, the int is read, and at 2
    // nothing is left.
    if (index_ < count && message_->items(index_).svalue() == header) ++index_;
    return index_ < count;
}
// Uses up one item whatever its type. A getter of another type finds that field's default, and the
// item is gone all the same.
const qwpb::Variant* DataBuilder::Next() {
    return Validate() ? &message_->items(index_++) : nullptr;
}

std::string DataBuilder::GetString() {
    const auto* item = Next();
    return item ? item->svalue() : "";
}
int32_t DataBuilder::GetInt() {
    const auto* item = Next();
    return item ? item->nvalue() : std::numeric_limits<int32_t>::min();
}
float DataBuilder::GetFloat() {
    const auto* item = Next();
    // lowest, because min of a floating type is its smallest positive number.
    return item ? item->fvalue() : std::numeric_limits<float>::lowest();
}
double DataBuilder::GetDouble() {
    const auto* item = Next();
    return item ? item->f64value() : std::numeric_limits<double>::lowest();
}
std::optional<std::string> DataBuilder::GetBytes() {
    const auto* item = Next();
    return item ? std::optional(item->bytesvalue()) : std::nullopt;
}
engine::Vector3 DataBuilder::GetVector3() {
    engine::Vector3 value;
    TryGetVector3(value);
    return value;
}
bool DataBuilder::TryGetString(std::string& value) {
    const auto* item = Next();
    if (item) value = item->svalue();
    return item != nullptr;
}
bool DataBuilder::TryGetVector3(engine::Vector3& value) {
    // Validate has to come first. With a key and two floats there are 3 items: counted from index
    // 0 they would pass for a vector, from index 1 only 2 are left.
    if (!Validate() || message_->items_size() - index_ < 3) return false;
    for (int i = 0; i < 3; ++i) value[i] = message_->items(index_++).fvalue();
    return true;
}

// --- The channel -----------------------------------------------------------------------------------

CHANNEL_ROW(BroadcastEventBase, qwpb::ET_Broadcast) {
    DataBuilder data(event);
    // A copy, taken before anybody is told, since a listener may empty data with Reset(false).
    const std::string key = data.Key();
    handler.Raise(event.sender(), key, data, event.ts());
    data.Reset(true);
    TellOnly(event.sender(), event.sender(), key, data, event.ts());
    data.Reset(true);
    auto found = keys_.find(key);
    if (found != keys_.end()) found->second.Raise(event.sender(), data, event.ts());
}

void BroadcastEventBase::Close() {
    StreamEventHandler::Close();
    keys_.clear();
}

Sent<qwpb::ResBroadcast> World::BroadcastEvent::Send(const DataBuilder& data) {
    return Ask(&RpcManager::Broadcast, data.Message());
}
void Party::BroadcastEvent::Send(const DataBuilder& data) {
    // The Sent is dropped, so a caller can't wait for the response or learn of an error.
    Ask(&RpcManager::Broadcast, data.Message());
}
