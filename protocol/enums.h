#pragma once
// The protocol's enumerations are words of the whole game. Include this rather than declare one of them again.
#include "protocol/enums_generated.h"

using NetworkVeltrane::AttenType, NetworkVeltrane::AuthType, NetworkVeltrane::BattleGameState;
using NetworkVeltrane::BattleLocationType, NetworkVeltrane::BattlePhaseState, NetworkVeltrane::BattleResultPoseType;
using NetworkVeltrane::BattleResultType, NetworkVeltrane::BattleTeamType, NetworkVeltrane::BattleTrapStateType;
using NetworkVeltrane::BattleZoneType, NetworkVeltrane::CardSlotType, NetworkVeltrane::CharacterDamageType;
using NetworkVeltrane::CharacterHealType, NetworkVeltrane::CollectType, NetworkVeltrane::GMEventType;
using NetworkVeltrane::GMNewsType, NetworkVeltrane::GMNewsTypeImg, NetworkVeltrane::GMNoticeType;
using NetworkVeltrane::InviteRewardGroup, NetworkVeltrane::InviteRewardState, NetworkVeltrane::InviteRewardType;
using NetworkVeltrane::ItemType, NetworkVeltrane::MasterySlotState, NetworkVeltrane::OSType;
using NetworkVeltrane::PackageType, NetworkVeltrane::PostType, NetworkVeltrane::ProtocolVersion;
using NetworkVeltrane::PushType, NetworkVeltrane::QuestActionType, NetworkVeltrane::QuestModeType;
using NetworkVeltrane::QuestRefreshType, NetworkVeltrane::QuestState, NetworkVeltrane::QuestTargetType;
using NetworkVeltrane::SenderType, NetworkVeltrane::ServerState, NetworkVeltrane::ShopType;
using NetworkVeltrane::TextShowType, NetworkVeltrane::SERVER_ERROR;

// ---- kinds of battles ----

constexpr bool IsMaze(BattleZoneType type) { return type == BattleZoneType::PVE; }
constexpr bool IsCoop(BattleZoneType type) {
  return type == BattleZoneType::Coop_Friendly || type == BattleZoneType::Coop_Matching;
}
constexpr bool IsEventMode(BattleZoneType type) {
  return type >= BattleZoneType::AIEventMode && type <= BattleZoneType::MirrorMode;
}
constexpr bool IsDuel(BattleZoneType type) {  // one against the other
  return type == BattleZoneType::PVP_Friendly || type == BattleZoneType::PVP_Matching || IsEventMode(type);
}
constexpr bool IsFriendly(BattleZoneType type) {  // with somebody who was invited
  return type == BattleZoneType::PVP_Friendly || type == BattleZoneType::Coop_Friendly;
}
constexpr bool IsMatched(BattleZoneType type) {  // with people, whom it waits for
  return IsCoop(type) || (IsDuel(type) && type != BattleZoneType::AIEventMode);
}
