#pragma once

/// What a room server says by the detail of a refused call, as far as code decides by it. The words for users stand in
/// the tables of `world-network/errors/`.
namespace ServerCodes {

/// The other one is busy, gone, or asked already.
inline constexpr auto cantBeAsked = "10010";
/// Nobody waits for the answer any more, or for the guest.
inline constexpr auto talkTakenBack = "10011";
/// Who is invited isn't in any room.
inline constexpr auto guestAway = "10015";
inline constexpr auto blockListFull = "10042";
inline constexpr auto nickNameTakenBack = "10045";
inline constexpr auto duelTaken = "10047";
inline constexpr auto questNotDone = "10055";
inline constexpr auto noWatchers = "10060";
/// Who agrees to an invitation may come in the other role.
inline constexpr auto fullForPlayers = "10062";
inline constexpr auto fullForWatchers = "10063";
inline constexpr auto noSpace = "10109";
/// Who agrees to an invitation can't come at all.
inline constexpr auto noSpaceForGuest = "10115";
inline constexpr auto seatTaken = "10168";
inline constexpr auto ridesNothing = "10169";
inline constexpr auto mapMissing = "10206";
inline constexpr auto mapBlocked = "10207";
inline constexpr auto rewardNotDue = "10310";
inline constexpr auto rewardTaken = "10311";
inline constexpr auto skiJumpTaken = "10320";
inline constexpr auto alreadyOn = "10330";
/// Faster than anybody can be.
inline constexpr auto runRefused = "10342";
inline constexpr auto weeklyQuestNotDone = "10343";
inline constexpr auto weeklyQuestsNotDone = "10344";

}  // namespace ServerCodes
