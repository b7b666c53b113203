#pragma once

#include <map>
#include <memory>
#include <optional>

#include "engine/base/Record.h"
#include "module/app/world-network/events/Channel.h"

// Small messages from one member to all others, without a message type of their own.

namespace VezeZurozu::Net {

/// A key and values of several types, read in the order in which they were added. A read past the end gives
/// the type's lowest value and moves nothing.
class DataBuilder {
public:
    explicit DataBuilder(const std::string& key);
    explicit DataBuilder(const qwpb::DivisionEvent& event);
    ~DataBuilder();

    /// "" when there is nothing.
    std::string Key() const;
    /// Discards all values.
    void SetKey(const std::string& key);
    /// Reads from the start again; unless told otherwise it forgets the key and the values, too.
    void Reset(bool indexOnly);
    DataBuilder& CopyFrom(const qwpb::DivisionEvent& event);
    const qwpb::Broadcasts& Message() const { return *message_; }

    DataBuilder& AddString(const std::string& value);
    DataBuilder& AddInt(int32_t value);
    DataBuilder& AddFloat(float value);
    DataBuilder& AddDouble(double value);
    DataBuilder& AddBytes(const std::string& bytes);
    DataBuilder& AddVector3(const engine::Vector3& value);
    /// A record, as JSON.
    template <typename T>
    DataBuilder& AddData(const T& value) {
        return AddString(engine::ToJson(value).Write());
    }

    std::string GetString();
    int32_t GetInt();
    float GetFloat();
    double GetDouble();
    std::optional<std::string> GetBytes();
    engine::Vector3 GetVector3();
    /// False, with the value unchanged, when there is none.
    bool TryGetString(std::string& value);
    /// Only a whole one counts.
    bool TryGetVector3(engine::Vector3& value);
    /// None for anything but a record's JSON.
    template <typename T>
    std::optional<T> GetData() {
        auto json = engine::Json::Parse(GetString());
        if (!json || !json->IsObject()) return std::nullopt;
        return engine::FromJson<T>(*json);
    }

private:
    /// The next value, at the same time the one that is read; null when there is none.
    const qwpb::Variant* Next();
    /// Steps over headers.
    bool Validate();

    std::unique_ptr<qwpb::Broadcasts> message_;
    int index_ = 0;
};

/// The sender, the key, the values, and when the server sent them. All listeners read the values from the
/// start.
class BroadcastEventBase
    : public StreamEventHandler<const std::string&, const std::string&, DataBuilder&, double> {
public:
    /// Hears of that key only: the sender, the values and the time.
    engine::Event<const std::string&, DataBuilder&, double>& Key(const std::string& key) {
        return keys_[key];
    }

    void Close() override;

    CHANNEL;
    bool TakesEmpty() const override { return true; }

private:
    std::map<std::string, engine::Event<const std::string&, DataBuilder&, double>> keys_;
};

}  // namespace VezeZurozu::Net

namespace VezeZurozu::Net::World {
class BroadcastEvent : public BroadcastEventBase {
public:
    static Sent<qwpb::ResBroadcast> Send(const DataBuilder& data);
};
}  // namespace VezeZurozu::Net::World

namespace VezeZurozu::Net::Party {
class BroadcastEvent : public BroadcastEventBase {
public:
    static void Send(const DataBuilder& data);
};
}  // namespace VezeZurozu::Net::Party
