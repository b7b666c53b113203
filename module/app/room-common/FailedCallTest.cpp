/*
 * Goes through a table of purposes and statuses and asks EndOf three times for each: with a line,
 * without one, and with a line after a repeat. EndOf keeps no state, so the order of the rows
 * doesn't matter.
 */
#include "module/app/room-common/FailedCall.h"

#include <gtest/gtest.h>

namespace {

using namespace VezeZurozu::Net;
using enum CallFor;
using enum CallEnd;
using engine::RpcStatus;

TEST(FailedCall, OnlyItsPurposeAndTheLineDecideWhatTheUserSees) {
    struct Case {
        CallFor purpose;
        RpcStatus status;
        /// With a line, without one, and after it was sent once more.
        CallEnd ends[3];
    };
    const RpcStatus late{RpcStatus::DeadlineExceeded, "", {}};
    const RpcStatus cut{RpcStatus::Unavailable, "Socket closed", {}};
    const RpcStatus unknown{RpcStatus::Unimplemented, "", {}};
    // The same status as `no`, but without digits in its detail: it is no refusal and ends as an
    // ordinary failure.
    const RpcStatus service{RpcStatus::Unknown, "", {}};
    const RpcStatus no{RpcStatus::Unknown, "10034", {}};
    // The server has answered here, so even an owed call isn't sent again.
    const RpcStatus outside{RpcStatus::FailedPrecondition, "in no room", {}};
    const RpcStatus given{RpcStatus::Cancelled, "", {}};
    // An owed call that got lost is to be repeated even without a line, but just once: the third
    // column turns to a toast. Refusals are the same in all three.
    for (const Case& each : {Case{Fleeting, late, {Log, Log, Log}},
                             {Fleeting, no, {Log, Log, Log}},
                             {Owed, late, {Again, Again, Toast}},
                             {Owed, cut, {Again, Again, Toast}},
                             {Owed, no, {Refusal, Refusal, Refusal}},
                             {Owed, outside, {Toast, Log, Toast}},
                             {Wished, late, {Toast, Log, Toast}},
                             {Wished, cut, {Toast, Log, Toast}},
                             {Wished, unknown, {Toast, Log, Toast}},
                             {Wished, service, {Toast, Log, Toast}},
                             {Wished, no, {Refusal, Refusal, Refusal}},
                             {Wished, given, {Log, Log, Log}}}) {
        auto told = [&each](bool isConnected, bool wasRepeated) {
            return EndOf(each.purpose, each.status, isConnected, wasRepeated);
        };
        EXPECT_EQ(told(true, false), each.ends[0]) << each.status.code << each.status.detail;
        EXPECT_EQ(told(false, false), each.ends[1]) << each.status.code << each.status.detail;
        EXPECT_EQ(told(true, true), each.ends[2]) << each.status.code << each.status.detail;
    }
}

}  // namespace
