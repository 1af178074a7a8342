#include "battle_view/simulate_manager.h"

#include <filesystem>
#include <fstream>
#include <ranges>

#include <fmt/format.h>

#include "account/user_info_manager.h"
#include "app/app_init.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_ui.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/soul_stone_object.h"
#include "core/coroutine_ex.h"
#include "core/date_time.h"
#include "core/device_config_manager.h"
#include "core/resource_manager.h"
#include "core/sound_manager.h"
#include "engine/camera.h"
#include "engine/random.h"
#include "engine/scenes.h"
#include "engine/unicode.h"
#include "net/network_manager.h"
#include "tables/any_table.h"
#include "tables/simulation_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

COMPONENT(SimulateManager, BattleManager) {
  OPTIONAL(CameraLooAtObject, MapID)
  CALLS(StartSimulate, StartAutoBattleSimulate, ResetAutoBattleSimulate, ReLoadBattleSimulateTable,
      ToggelSimulateCharacterInfo, PlayMyAvatarAnimation, PlayEnemyAvatarAnimation)
}

using namespace TBL;

// ---- the scene ----

void SimulateManager::OnCreated() { UI().IsSimulateMode = true; }
void SimulateManager::OnDestroyed() { UI().IsSimulateMode = false; }

// Loads the tables that only the simulator uses.
static void LoadSimulatorTables() {
  for (const char* name :
      {"BATTLESIMULATEDATA", "BATTLESIMULATESUPPORTDATA", "AUTOBATTLESIMULATEDATA", "AUTOBATTLESIMULATECARDDATA"}) {
    const AnyTable& table = AnyTable::Named(name);
    table.clear();
    table.load(VeltraneApp::LoadTable(name));
  }
}

void SimulateManager::OnStart() {
  constexpr int Energy = 1000;
  AppInit::Create_Instance_ForEditor();
  VeltraneApp& app = VeltraneApp::Instance();
  app.UseLanguageType = SystemLanguage::Korean;
  const std::string missing_table = app.TableLoad();
  if (!missing_table.empty()) return;
  LoadSimulatorTables();
  m_bEnablePVEAIProcess = true;
  Sounds().InitSoundManager();

  Network().SetUAID(0);
  Network().SetBattleZoneType(BattleZoneType::PVE);
  Network().SetBattleTeamType(BattleTeamType::Red);
  Network().SetLocationType(BattleLocationType::South);
  Network().SetBattleMapID(2);
  StartRoutine(SceneChangeManager::Instance().LoadAddScene(fmt::format("MazeMap_{:02}", MapID)));
  GridManager::Instance().InitializeMapData(MapID, false);
  ObjectPoolManager::Instance().ClearManager();
  if (battleUI) {
    battleUI->RefreshBattleSlotSize(MapID);
    battleUI->UIWorldSlotPanel->SetActive(false);
  }
  InlitializeCardInfos();
  RefreshSimulateInfos();
  PreloadBattleEffects(*this);
  ObjectPoolManager::Instance().PreLoadEnd();
  InitializeAutoSimulateInfo();
  m_BattleUserInfo = {
      std::make_shared<BattleUserInfo>(0, "아군", 1, 1, Energy, Energy, BattleTeamType::Red, BattleLocationType::South),
      std::make_shared<BattleUserInfo>(
          1, "적군", 1, 1, Energy, Energy, BattleTeamType::Blue, BattleLocationType::North)};
  UI().IsSimulateMode = true;
}

// The map's scene, which contains the camera, is loaded in the background. As soon as the camera exists, moves it below
// CameraLooAtObject.
void SimulateManager::OnFrame() {
  const auto camera = engine::Camera::Main();
  if (camera && camera->object().parent() == &engine::Scenes::Active() && CameraLooAtObject)
    camera->object().SetParent(*CameraLooAtObject);
}

// Returns the text for a key, or "" if there is none.
static std::string TextOf(const std::string& key) {
  const auto row = key.empty() || key == "0" ? nullptr : STRINGTABLEDATA_TABLE::FindById(key);
  return row ? row->Description : "";
}

static std::string NameOf(const CARDDATA& card) {
  if (card.CardType != E_CARDTYPE::Monster) return TextOf(card.CardName);
  const auto monster = MONSTERDATA_TABLE::FindById(card.CardID);
  return monster ? TextOf(monster->MonsterName) : "";
}

void SimulateManager::InlitializeCardInfos() {
  if (CARDDATA_TABLE::RowsRef().empty())
    if (const auto origin = ResourceManager::Instance().LoadAsset("CARDDATA_ORIGIN", engine::AssetKind::Text))
      CARDDATA_TABLE::LoadFromJson(origin->bytes);
  m_ArrCardInfo_Name = {"장애물"};
  m_ArrCardInfo_ID = {SimulateCardInfo::Obstacle};
  for (const auto& card : CARDDATA_TABLE::RowsRef()) {
    if (card->CardType == E_CARDTYPE::Support || card->CardType == E_CARDTYPE::Util) continue;
    const char* trap_mark = card->CardType == E_CARDTYPE::Trap ? "(T)" : "";
    m_ArrCardInfo_Name.push_back(fmt::format("{}({}){}", NameOf(*card), card->CardID, trap_mark));
    m_ArrCardInfo_ID.push_back(card->CardID);
  }
}

void SimulateManager::ToggelSimulateCharacterInfo() {
  IsShowCharacterInfo = !IsShowCharacterInfo;
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo) {
    const Ref<HUD> bar = HUD::Of(unit);
    if (!unit->Live || !bar) continue;
    bar->ShowCharacterIDText(IsShowCharacterInfo, unit->CharacterID);
    bar->ShowCharacterHPText(IsShowCharacterInfo);
  }
}

void SimulateManager::PlayMyAvatarAnimation(const std::string& param_name) { PlayAvatarAnimation(param_name, true); }
void SimulateManager::PlayEnemyAvatarAnimation(const std::string& param_name) {
  PlayAvatarAnimation(param_name, false);
}

void SimulateManager::PlayAvatarAnimation(const std::string& name, bool is_mine) {
  const Ref<SoulStoneObject> stone = is_mine ? MySoulStoneObject : EnemySoulStoneObject,
                             other_stone = is_mine ? EnemySoulStoneObject : MySoulStoneObject;
  const int avatar_id = is_mine ? MyAvatarID : UserAvatarID, other_avatar_id = is_mine ? UserAvatarID : MyAvatarID;
  const auto avatar = avatar_id > 0 && stone ? stone->PlatformCharacterComponent : nullptr;
  if (!avatar) return;
  if (name != "SKILL") {
    avatar->PlayPlatformCharacterAnimation(name);
    return;
  }
  if (other_avatar_id <= 0 || !other_stone) return;
  avatar->PlayAvatarCharacterSkill({other_stone, [other_stone] { other_stone->PlayPlatformCharacterHitDown(); }},
      {other_stone, [stone, other_stone] {
    for (const AvatarSkillHitEffectInfo& effect : stone->GetPlatformCharacterSkillHitEffectInfos())
      other_stone->ShowPlatformCharacterEffect(effect.HitEffectPrefabName, effect.HitEffectDummyType);
  }});
}

// ---- a card's stats ----

E_CARDTYPE SimulateCardInfo::GetCardType() const {
  const auto card = CARDDATA_TABLE::FindById(m_iID);
  return card ? card->CardType : E_CARDTYPE::Support;
}

void SimulateCardInfo::UpdateCharacterTableInfo() {
  const auto card = CARDDATA_TABLE::FindById(m_iID);
  const auto grade = CHARACTERGRADEDATA_TABLE::FindById(GradeKey(m_iID, m_iGrade));
  if (!card || card->CardType == E_CARDTYPE::Trap || !CHARACTERCOMMONDATA_TABLE::FindById(m_iID) || !grade) return;
  m_iGender = card->Gender;
  m_iMaxHP = grade->MaxHP;
  m_iMaxSP = grade->MaxSp;
  m_iSP = grade->StartSp;
  if (const auto level = m_iLevel >= 2 ? CHARACTERLEVELDATA_TABLE::FindById(LevelKey(m_iID, m_iLevel)) : nullptr) {
    m_iMaxHP += level->MaxHP;
    m_iMaxSP += level->MaxSp;
    m_iSP += level->StartSp;
  }
  m_iHP = m_iMaxHP;  // ApplySupportBuff needs the health without support cards
  m_SupportApply.clear();
  m_fApplyHPDecreaseValue = 0;
  for (const auto part : std::views::split(std::string_view(m_strSupportList), ','))
    if (const int id = std::atoi(std::string(part.begin(), part.end()).c_str()); id > 0) {
      m_SupportApply.push_back(id);
      ApplySupportBuff(id, true);
      ApplySupportBuff(id, false);
    }
  if (m_fApplyHPDecreaseValue > 0) m_iMaxHP = static_cast<int>(m_fApplyHPDecreaseValue * static_cast<float>(m_iMaxHP));
  m_iHP = m_iMaxHP;
}

// Counts the units of the opposite gender in the card's own team.
static int CountOppositeGender(const SimulateCardInfo& card) {
  const BattleManager& battle = Battle();
  const bool is_man = card.m_iGender == 1;
  if (card.m_eTeamType == BattleTeamType::Red)
    return is_man ? battle.RedTeamWomanCharacterCount : battle.RedTeamManCharacterCount;
  return is_man ? battle.BlueTeamWomanCharacterCount : battle.BlueTeamManCharacterCount;
}

void SimulateCardInfo::ApplySupportBuff(int support_id, bool is_debuff) {
  const auto support = BATTLESIMULATESUPPORTDATA_TABLE::FindById(support_id);
  const auto grade = support ? SUPPORTGRADEDATA_TABLE::FindById(GradeKey(support->CardID, support->Grade)) : nullptr;
  if (!grade) return;
  List<int> buffs = grade->BuffList;
  if (support->Level >= 2)
    if (const auto level = SUPPORTLEVELDATA_TABLE::FindById(LevelKey(support->CardID, support->Level)))
      buffs.insert(buffs.end(), level->BuffList.begin(), level->BuffList.end());
  const int opposite_gender_count = CountOppositeGender(*this);
  for (const int id : buffs) {
    const auto buff = BUFFDATA_TABLE::FindById(id);
    if (!buff) continue;
    const bool is_amount = buff->ValueType == 1;  // otherwise, the value is a fraction
    const int value = static_cast<int>(buff->ApplyValue);
    if (is_debuff) {
      if (buff->BuffType == E_BUFFTYPE::HPDecrease) m_fApplyHPDecreaseValue += buff->ApplyValue;
    } else if (buff->BuffType == E_BUFFTYPE::RoundStartSetSP) {
      m_iSP += value;
    } else if (buff->BuffType == E_BUFFTYPE::HpUp) {
      m_iMaxHP += is_amount ? value : static_cast<int>(buff->ApplyValue * static_cast<float>(m_iHP));
    } else if (buff->BuffType == E_BUFFTYPE::OppositeGenderHpUp && is_amount && opposite_gender_count > 0) {
      m_iMaxHP += opposite_gender_count * value;
    }
  }
}

// ---- teams ----

static std::string JoinedIds(const List<int>& ids) {
  return fmt::format("{}", fmt::join(ids | std::views::filter([](int id) { return id > 0; }), ","));
}

void SimulateManager::RefreshSimulateInfos() {
  m_BlueTeamInfos.clear();
  m_RedTeamInfos.clear();
  for (const auto& row : BATTLESIMULATEDATA_TABLE::RowsRef()) {
    SimulateCardInfo card{.m_iID = row->CharacterID,
        .m_iGrade = row->Grade,
        .m_iLevel = row->Level,
        .m_iPositionIndex = row->Position,
        .m_eTeamType = row->TeamType == 1 ? BattleTeamType::Blue : BattleTeamType::Red,
        .m_strSupportList = JoinedIds(row->SupportApply)};
    if (card.IsValidInfo())
      (card.m_eTeamType == BattleTeamType::Blue ? m_BlueTeamInfos : m_RedTeamInfos).push_back(std::move(card));
  }
}

// Despite its name, doesn't load anything: empties both teams and the data tables with their cards.
void SimulateManager::ReLoadBattleSimulateTable() {
  BATTLESIMULATEDATA_TABLE::Clear();
  BATTLESIMULATESUPPORTDATA_TABLE::Clear();
  RefreshSimulateInfos();
}

void SimulateManager::RefreshCharacterGenderInfo(
    const List<SimulateCardInfo>& blue, const List<SimulateCardInfo>& red) {
  ResetBattleZoneCharacterGenderInfo();
  if (blue.empty() || red.empty()) return;
  const auto count = [](const List<SimulateCardInfo>& cards, int gender) {
    return static_cast<int>(std::ranges::count_if(cards, [gender](const SimulateCardInfo& info) {
      const auto card = info.IsValidInfo() ? CARDDATA_TABLE::FindById(info.m_iID) : nullptr;
      return card && card->CardType == E_CARDTYPE::Character && card->Gender == gender;
    }));
  };
  SetBattleZoneCharacterGenderInfo(count(red, 1), count(red, 2), count(blue, 1), count(blue, 2));
}

// ---- a battle ----

void SimulateManager::StartSimulate() {
  if (m_eCurrentBattleState == BattleGameState::Play || delayed_step_ || m_BlueTeamInfos.empty() ||
      m_RedTeamInfos.empty())
    return;
  RefreshCharacterGenderInfo(m_BlueTeamInfos, m_RedTeamInfos);
  BeginBattle(m_BlueTeamInfos, m_RedTeamInfos);
}

static bool IsUnitOrTrap(const SimulateCardInfo& card) {
  return card.IsValidInfo() && card.m_iID != SimulateCardInfo::Obstacle;
}

void SimulateManager::BeginBattle(const List<SimulateCardInfo>& blue, const List<SimulateCardInfo>& red) {
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  for (const auto* team : {&blue, &red})
    for (const SimulateCardInfo& card : *team)
      if (IsUnitOrTrap(card)) {
        if (card.GetCardType() == E_CARDTYPE::Trap) {
          pools.AddTrapPool(card.m_iID, true);
        } else {
          pools.AddCharacterPool(card.m_iID, true);
        }
      }
  pools.PreLoadEnd();
  PlaceTeam(blue, false);
  PlaceTeam(red, true);
  m_fPrevProcessBattleTrapDelayTime = 0;
  m_bPrevProcessBattleTrap = !m_BattleTrapInfoList.empty();
  delayed_step_ = CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this] {
    m_eCurrentBattleState = BattleGameState::Play;
    m_bEnablePVEAIProcessRoundEnd = false;
  }});
}

// Puts a team on the field. Blue units get odd ids, and red units even ids, in random order.
void SimulateManager::PlaceTeam(List<SimulateCardInfo> cards, bool is_red) {
  List<int> ids;
  for (const SimulateCardInfo& card : cards)
    if (IsUnitOrTrap(card)) ids.push_back(2 * static_cast<int>(ids.size()) + (is_red ? 2 : 1));
  for (SimulateCardInfo& card : cards) {
    if (!card.IsValidInfo()) continue;
    if (card.m_iID == SimulateCardInfo::Obstacle) {
      GridManager::Instance().SetMarkObstacleByIndex(card.m_iPositionIndex, true);
      continue;
    }
    card.UpdateCharacterTableInfo();
    const auto random_id = ids.begin() + engine::Random::Range(0, static_cast<int>(ids.size()));
    const int id = *random_id;
    ids.erase(random_id);
    CreateSimulateBattleCard(id, card, is_red);
  }
}

void SimulateManager::CreateSimulateBattleCard(int character_id, const SimulateCardInfo& card, bool is_red_team) {
  const auto row = card.IsValidInfo() ? CARDDATA_TABLE::FindById(card.m_iID) : nullptr;
  if (!row) return;
  const BattleTeamType team = is_red_team ? BattleTeamType::Red : BattleTeamType::Blue;
  if (row->CardType == E_CARDTYPE::Trap) {
    AddBattleTrap(static_cast<int>(m_BattleTrapInfoList.size()), card.m_iID, card.m_iGrade, card.m_iLevel,
        card.m_iPositionIndex, team, BattleLocationType::South);
    return;
  }
  const Ref<BattleCharacter> unit = CreateCharacter(character_id, card.m_iID, card.m_iGrade, card.m_iLevel);
  if (!unit) return;
  unit->SetObjectActive(true);
  unit->SetCharacterMove(card.m_iPositionIndex);
  unit->Enemy = !is_red_team;
  unit->TeamType = team;
  unit->BattleAllianceType = is_red_team ? AllianceType::Mine : AllianceType::Enemy;
  unit->CurrentGridIndex = card.m_iPositionIndex;
  unit->SetActivePVEAIProcess(
      /*is_active=*/true, card.m_iID, card.m_iGrade, card.m_iLevel, /*attack_damage_factor=*/1);
  unit->InitializeBattleData();
  if (const Ref<HUD> bar = HUD::Of(unit)) {
    bar->ShowCharacterIDText(false, character_id);
    bar->ShowCharacterHPText(false);
  }
  unit->SupportCards.clear();
  for (const int id : card.m_SupportApply) {
    const auto support = BATTLESIMULATESUPPORTDATA_TABLE::FindById(id);
    const auto support_card = support ? CARDDATA_TABLE::FindById(support->CardID) : nullptr;
    if (support_card && support_card->CardType == E_CARDTYPE::Support)
      unit->SupportCards.emplace_back(support->CardID, support->Grade, support->Level, E_CARDTYPE::Support);
  }
  if (!card.m_SupportApply.empty()) unit->SetApplySupportCard();
  unit->RefreshCharacterHP(card.m_iHP, card.m_iMaxHP, 0, false);
  unit->RefreshCharacterSP(card.m_iSP, card.m_iMaxSP);
  unit->UpdateAttackSpeed();
  if (!is_red_team) unit->object().rotation = Vector3(0, 180, 0);
  if (const auto figure = unit.As<BattleFigure>()) figure->LoadSummonEffect();
}

void SimulateManager::ProcessPVEBattleAI() {
  if (m_listCharacterInfo.empty() || m_bEnablePVEAIProcessRoundEnd) return;
  BattleResultType result = ProcessFight(engine::Clock::delta);
  if (m_bPrevProcessBattleTrap) return;  // in the first second, only the traps act
  if (result != BattleResultType::None) {
    m_bEnablePVEAIProcessRoundEnd = true;
    GridManager::Instance().ClearFindPathObstacleInfo();
  } else if (IsPlayAutoBattleSimulate && AutoSimulateRoundLimitPlayTime <= fBattlePlayTime) {
    result = BattleResultType::Draw;
  }
  if (result == BattleResultType::None || !IsPlayAutoBattleSimulate) return;
  m_eCurrentBattleState = BattleGameState::None;
  delayed_step_ = CoroutineEx::StartWaitThenCallback(*this, 2, {this, [this, result] { ContinueSeries(result); }});
}

void SimulateManager::CharacterDie(
    int die_character_id, int /*position_index*/, bool is_suicide_bombing, int soul_point, int uaid) {
  const Ref<BattleCharacter> dying = GetCharacter(die_character_id);
  if (!dying) return;
  dying->SetDie(is_suicide_bombing, soul_point, uaid);
  const bool is_scripted = IsTutorial() && !User().CheckTutorial(TutorialID::MazeEnd);
  if (!is_scripted && (IsMaze() || IsCoop())) dying->LastAllianceCharacter = GetLiveCharacterCount().first == 0;
}

void SimulateManager::ResetSimulate() {
  if (delayed_step_) delayed_step_->Stop();
  SetClearBattleRoundRecordInfo();
  GridManager::Instance().ClearFindPathObstacleInfo();
  ReleaseAllCharacter();
  GameManager::Instance().ResetCharacterCardInfo();
  DeleteAllBattleTrap();
  ObjectPoolManager::Instance().ObjectAllReturn();
  m_eCurrentBattleState = BattleGameState::None;
  m_bCompletePostBattleProcess = false;
  m_bEnablePVEAIProcessRoundEnd = true;
  fBattlePlayTime = 0;
}

// ---- a series of battles ----

void SimulateManager::InitializeAutoSimulateInfo() {
  ResetAutoBattleSimulateInfo();
  AutoSimulateResultSavePath = DeviceConfigManager::Instance().GetString("AutoSimulateResultSavePath", "");
}

void SimulateManager::StartAutoBattleSimulate() {
  const bool is_busy = m_eCurrentBattleState == BattleGameState::Play || delayed_step_ || IsPlayAutoBattleSimulate;
  const bool has_teams =
      !AUTOBATTLESIMULATEDATA_TABLE::RowsRef().empty() && !AUTOBATTLESIMULATECARDDATA_TABLE::RowsRef().empty();
  if (AutoSimulateResultSavePath.empty() || is_busy || !has_teams) return;
  RefreshAutoSimulateInfo();
  if (AutoSimulateID <= 0) return;
  RefreshAutoBattleSimulateCardInfo(AutoSimulateID);
  IsPlayAutoBattleSimulate = true;
}

void SimulateManager::RefreshAutoSimulateInfo() {
  const auto& rows = AUTOBATTLESIMULATEDATA_TABLE::RowsRef();
  if (FirstAutoSimulateID == 0) FirstAutoSimulateID = rows.front()->ID;
  LastAutoSimulateID = rows.back()->ID;
  AutoSimulateID = FirstAutoSimulateID;
}

// Makes a team from rows of AUTOBATTLESIMULATECARDDATA. The card row_ids[i] stands on cells[i]. Returns nullopt if
// there are too few cells.
static std::optional<List<SimulateCardInfo>> MakeTeam(
    const List<int>& row_ids, const List<int>& cells, BattleTeamType team) {
  if (row_ids.size() > cells.size()) return {};
  List<SimulateCardInfo> members;
  for (size_t i = 0; i < row_ids.size(); ++i)
    if (const auto card = AUTOBATTLESIMULATECARDDATA_TABLE::FindById(row_ids[i]);
        card && card->CardID != SimulateCardInfo::Obstacle)
      members.push_back({.m_iID = card->CardID,
          .m_iGrade = card->CardGrade,
          .m_iLevel = card->CardLevel,
          .m_iPositionIndex = cells[i],
          .m_eTeamType = team,
          .m_strSupportList = JoinedIds(card->SupportApply)});
  return members;
}

// Starts the next battle of the series, with the teams in row table_id of AUTOBATTLESIMULATEDATA.
void SimulateManager::RefreshAutoBattleSimulateCardInfo(int table_id) {
  if (table_id <= 0) return;
  if (table_id != AutoSimulateID) {
    AutoSimulateID = table_id;
    AutoSimulateCurRound = 0;
  }
  const auto row = AUTOBATTLESIMULATEDATA_TABLE::FindById(table_id);
  if (!row) return;
  ++AutoSimulateCurRound;
  AutoSimulateMaxRound = row->RoundCount;
  AutoSimulateRoundLimitPlayTime = row->RoundLimitPlayTime;
  const auto blue = MakeTeam(row->BlueTeamList, row->BlueTeamPositionList, BattleTeamType::Blue);
  const auto red = MakeTeam(row->RedTeamList, row->RedTeamPositionList, BattleTeamType::Red);
  if (!blue || !red) {
    engine::LogError(fmt::format("simulated battle {} has cards without a cell", table_id));
    return;
  }
  if (!blue->empty() && !red->empty()) RefreshCharacterGenderInfo(*blue, *red);
  BeginBattle(*blue, *red);
}

// Records the result of a battle of the series, and starts the next battle. After the last battle, writes the results
// to a file. If this fails, the results are kept until ResetAutoBattleSimulate is called.
void SimulateManager::ContinueSeries(BattleResultType result) {
  // The routine `delayed_step_` is running this function. Without this line, ResetSimulate would stop the routine.
  delayed_step_ = nullptr;
  ResetSimulate();
  AddAutoBattleSimulateRecord(AutoSimulateID, result);
  if (AutoSimulateCurRound < AutoSimulateMaxRound) {
    RefreshAutoBattleSimulateCardInfo(AutoSimulateID);
  } else if (AutoSimulateID < LastAutoSimulateID) {
    RefreshAutoBattleSimulateCardInfo(AutoSimulateID + 1);
  } else if (SaveAutoBattleSimulateRecord()) {
    ResetAutoBattleSimulateInfo();
  }
}

void SimulateManager::ResetAutoBattleSimulate() {
  ResetSimulate();
  ResetAutoBattleSimulateInfo();
}

void SimulateManager::ResetAutoBattleSimulateInfo() {
  IsPlayAutoBattleSimulate = false;
  AutoSimulateID = LastAutoSimulateID = AutoSimulateCurRound = AutoSimulateMaxRound = 0;
  AutoSimulateRoundLimitPlayTime = 0;
  DicAutoSimulateRecordInfo.clear();
}

// ---- results ----

void AutoBattleSimulateRecord::AddRecord(BattleResultType result) {
  ++SimulateRound;
  if (result == BattleResultType::RedWin) ++RedWinCount;
  if (result == BattleResultType::BlueWin) ++BlueWinCount;
  if (result == BattleResultType::Draw) ++DrawCount;
}

void SimulateManager::AddAutoBattleSimulateRecord(int id, BattleResultType result) {
  auto& records = DicAutoSimulateRecordInfo;
  auto record = std::ranges::find(records, id, &AutoBattleSimulateRecord::TableID);
  if (record == records.end()) record = records.insert(records.end(), AutoBattleSimulateRecord(id));
  record->AddRecord(result);
}

// Writes the results of the series to a text file in UTF-16. Returns false if the file could not be written.
bool SimulateManager::SaveAutoBattleSimulateRecord() {
  if (AutoSimulateResultSavePath.empty() || DicAutoSimulateRecordInfo.empty()) return true;
  const DateTime now = DateTime::Now();
  const auto path = std::filesystem::path(AutoSimulateResultSavePath) / fmt::format("ASR_{}_{}_{}_{}_{}_{}.txt",
                                                                            now.Year(), now.Month(), now.Day(),
                                                                            now.Hour(), now.Minute(), now.Second());
  std::string lines;
  for (const AutoBattleSimulateRecord& record : DicAutoSimulateRecordInfo)
    lines += fmt::format("AS_ID[{}]\tTotalRound[{}]\tRedWin[{}]\tBlueWin[{}]\tDraw[{}]\n", record.TableID,
        record.SimulateRound, record.RedWinCount, record.BlueWinCount, record.DrawCount);
  std::ofstream file(path, std::ios::binary | std::ios::app);
  file.seekp(0, std::ios::end);
  const char* byte_order_mark = file.tellp() == 0 ? "\uFEFF" : "";  // only at the start of the file
  for (const char16_t unit : engine::ToUtf16(byte_order_mark + lines))
    file.put(static_cast<char>(unit & 0xFF)).put(static_cast<char>(unit >> 8));
  file.close();
  if (!file) engine::LogError(fmt::format("simulated battles could not be written to {}", path.string()));
  return bool(file);
}
