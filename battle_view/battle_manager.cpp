#include "battle_view/battle_manager.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle_view/battle_game_user_info.h"
#include "battle_view/battle_ui.h"
#include "battle_view/game_manager.h"
#include "core/device_config_manager.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/avatar_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "ui/ui_manager.h"

COMPONENT(BattleManager, Fight) { FIELDS(MaxArrangement, StartSound) }

Ref<BattleManager> BattleManager::Current() {
  if (!instance) instance = SceneObject::Root().GetInChildren<BattleManager>();
  return instance;
}
BattleManager& BattleManager::Instance() {
  if (!Current()) instance = &engine::Scenes::Active().AddChild("BattleManager").Add<BattleManager>();
  return *instance;
}

FightContext BattleManager::context() const {
  const auto& network = Network();
  return {.BattleZoneType = network.BattleZoneType,
      .uaid = network.AccountUID,
      .team = network.BattleTeamType,
      .location = network.BattleLocationType,
      .tutorial = UI().IsTutorial,
      .simulated = UI().IsSimulateMode};
}

// ---- the start of the battle ----

void BattleManager::OnStart() {
  UI().IsPlayMatchingUI = false;
  UI().NowUICanvas = GameManager::Instance().UICanvas;
  UI().ClearLog();
  if (IsTutorial()) {
    InitTutorial();
    return;
  }
  InitData();
  InitMap();
  if (battleUI && !Network().BattleZoneReEnter) battleUI->TouchBlock->SetObjectActive(true);
  m_bEnablePVEAIProcess = IsMaze();
  if (IsMaze()) {
    DeviceConfigManager::Instance().SetInt("LASTPLAY_PVE_MAZEID", 0);
    DeviceConfigManager::Instance().SetInt("LASTPLAY_PVE_RESULT", 0);
  }
  SoulChargeCount = SoulGiveCount = CardCreateCount = CardDestroyCount = 0;
  StartRoutine(VersusAction());
}

void BattleManager::InitData() {
  const VeltraneApp& app = VeltraneApp::Instance();
  EnterBurningTime = app.GetGameConstantDataIntValue("BurningTime_Second");
  BattleRoundLimitTime = app.GetGameConstantDataIntValue("BattleRound_LimitSec");
  m_eCurrentBattleState = BattleGameState::None;
  m_iBattleRound = 0;
  m_iMaxBattleRound = 21;
  m_eCurrentRoundType = BattleRoundType::Normal;
  SPGaugePoint = app.GetGameConstantDataIntValue(IsMaze()   ? "PVE_SG_Value"
                                                 : IsCoop() ? "Coop_SG_Value"
                                                            : "PVP_SG_Value");
  m_BattleUserInfo.clear();
  for (const auto& info : Network().BattleGameUserInfos) {
    if (!info) continue;
    const auto user = std::make_shared<BattleUserInfo>(info->UserUAID, info->UserName, info->UserClass, info->UserLevel,
        info->MaxBattleEnergy, info->BattleEnergy, info->TeamType, info->LocationType);
    for (const int skill : info->MasterySkills) user->AddMasterySkill(skill);
    for (const int emoticon : info->Emoticons) user->AddEmoticon(emoticon);
    m_BattleUserInfo.push_back(user);
  }
  InitializeMyBattleUserInfo();
  InitializeEnemyBattleUserInfo();
  shadow = DeviceConfigManager::Instance().GetInt("Shadow", 1) == 1;
}

void BattleManager::InitMap() {
  const int map = Network().BattleMapID;
  int common_id = map;  // the map's id in BATTLEMAPCOMMONDATA; 0 if the map is unknown
  if (IsMaze()) {
    const auto maze = TBL::MAZEMAPDATA_TABLE::FindById(map);
    common_id = maze ? maze->CommonID : 0;
    if (maze) m_iMaxBattleRound = maze->MaxRound;
  } else if (IsCoop()) {
    const auto coop = TBL::COOPMAPDATA_TABLE::FindById(map);
    if (!coop) common_id = 0;
    if (coop) m_iMaxBattleRound = coop->MaxRound;
  }
  GridManager::Instance().InitializeMapData(common_id, Network().BattleLocationType == BattleLocationType::North);
  if (!battleUI) return;
  battleUI->SetAutoButtonActive(true);
  battleUI->RefreshBattleSlotSize(common_id);
}

// Sets up a battle of the tutorial, in which no server takes part. Instead, the classes in tutorial/ control the rounds
// and the opponent.
void BattleManager::InitTutorial() {
  constexpr int OpponentUAID = 1, Energy = 1000;
  const std::string opponent_name = TBL::Text("Tutorial_Opponent");
  Network().SetBattleZoneType(BattleZoneType::PVP_Matching);
  Network().SetBattleTeamType(BattleTeamType::Red);
  Network().SetLocationType(BattleLocationType::South);
  SPGaugePoint = 72;
  m_iMaxBattleRound = 4;
  battleUI->RefreshBattleSlotSize(1);
  // Only the practice match uses this grid. For the first battle, TutorialBattleUI initialises the grid again.
  GridManager::Instance().InitializeMapData(/*map_id=*/1, /*is_reverse_cell=*/true);
  battleUI->SetAutoButtonActive(false);

  m_BattleUserInfo = {std::make_shared<BattleUserInfo>(User().AccountUID, User().UserName, User().m_iClass,
                          User().m_level, Energy, Energy, BattleTeamType::Red, BattleLocationType::South),
      std::make_shared<BattleUserInfo>(
          OpponentUAID, opponent_name, 1, 1, Energy, Energy, BattleTeamType::Blue, BattleLocationType::North)};
  Network().ClearBattleGameUserInfo();
  for (const auto& user : m_BattleUserInfo) {
    const auto info = std::make_shared<BattleGameUserInfo>();
    info->UserUAID = user->UAID;
    info->UserName = user->NickName;
    info->UserLevel = info->UserClass = 1;
    info->AvatarID = TBL::DefaultAvatar;
    info->MaxBattleEnergy = info->BattleEnergy = Energy;
    info->TeamType = user->BattleTeamType;
    // The two locations are swapped here. This has no effect, since the tutorial does not read them.
    info->LocationType = user->UAID == OpponentUAID ? BattleLocationType::South : BattleLocationType::North;
    Network().BattleGameUserInfos.push_back(info);
  }
  InitializeMyBattleUserInfo();
  InitializeEnemyBattleUserInfo();
  StartRoutine(VersusAction());
  TutorialAgent::Instance().StartMazeTutorial();
}

static int AvatarOf(const BattleUserInfo& user) {
  const auto info = Network().GetBattleGameUserInfo(user.UAID);
  return info ? info->AvatarID : 0;
}
void BattleManager::InitializeMyBattleUserInfo() {
  const auto user = GetMyBattleUserInfo();
  if (battleUI && user)
    battleUI->InitializeMyUserInfo(
        AvatarOf(*user), user->NickName, user->Level, user->BattleEnergy, user->MaxBattleEnergy);
}
void BattleManager::InitializeEnemyBattleUserInfo() {
  const auto user = IsMaze() ? nullptr : GetAnotherBattleUserInfo();
  if (battleUI && user)
    battleUI->InitializeEnemyUserInfo(
        AvatarOf(*user), user->NickName, user->Level, user->BattleEnergy, user->MaxBattleEnergy);
}

int BattleManager::GetMyEmoticonCount() const {
  const auto user = GetMyBattleUserInfo();
  return user ? static_cast<int>(user->Emoticons.size()) : 0;
}
int BattleManager::GetMyEmoticonID(int index) const {
  return index >= 0 && index < GetMyEmoticonCount() ? GetMyBattleUserInfo()->Emoticons[index] : 0;
}

// ---- shadows ----

void BattleManager::SetShadow(bool has_shadow) {
  shadow = has_shadow;
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo) unit->SetShadow(shadow);
}

// ---- the number of units in co-op ----

bool BattleManager::IsEnableIncreaseCoopModeCharacterBatchCount() const {
  const auto& row = CurrentBattleRoundResultDataTB;
  return row && row->Round == m_iBattleRound && m_iBattleRound > 2 && m_iBattleRound % 3 == 0;
}
void BattleManager::IncreaseCoopModeCharacterBatchCount() {
  const auto& row = CurrentBattleRoundResultDataTB;
  if (IsCoop() && CoopModeCharacterBatchCount < MaxArrangement && row && row->COOP_BattleRound)
    ++CoopModeCharacterBatchCount;
}
