#pragma once
// Makes the protocol's enumerations available without their namespace, since the whole game uses them. Also contains
// functions that group the kinds of battles, and the steps of the tutorial.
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
constexpr bool IsDuel(BattleZoneType type) {  // one player against another player or a computer
  return type == BattleZoneType::PVP_Friendly || type == BattleZoneType::PVP_Matching || IsEventMode(type);
}
constexpr bool IsFriendly(BattleZoneType type) {  // against or together with an invited player
  return type == BattleZoneType::PVP_Friendly || type == BattleZoneType::Coop_Friendly;
}
constexpr bool UsesMatchmaker(BattleZoneType type) {  // the player searches for another player, or waits for a friend
  return IsCoop(type) || (IsDuel(type) && type != BattleZoneType::AIEventMode);
}

// ---- the tutorial ----

enum class TutorialID {  // the account stores the completed steps as a sum of these bits
  None = 0,
  CreateNicName = 1,
  SkipTutorial = 2,
  MazeEnd = 4,
  LobbyEnd = 8,
  PVPStart = 16,
  PVPEnd = 32,
  EndTutorial = 64,
  QuestionnaireComplete = 128,
  MazeUIComplete = 256,
  CoopUIComplete = 512,
  EventModeUIComplete = 1024
};
constexpr bool HasTutorialStep(int steps, TutorialID step) { return steps & static_cast<int>(step); }
