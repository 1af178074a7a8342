#include "battle/battle_referee.h"

#include "battle/battle_character.h"
#include "battle/fight_record.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "engine/scenes.h"
#include "net/network_manager.h"

COMPONENT(BattleReferee, BattleManager) {}

using namespace NetworkVeltrane;

// One pool serves all cards.
void BattleReferee::FillPools(const List<int>& cards) {
  auto bare = std::make_shared<engine::Asset>();
  bare->path = "Unit";
  bare->bytes = R"({"name": "Unit", "components": {"BattleCharacter": {}}})";
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  const Ref<ObjListPool> pool = &pools.CreatePool(std::move(bare), false);
  for (const int card : cards) pools.DicCharacterPool[card / 1000] = pool;
}

void BattleReferee::FillPools(const S2C_Battle_Zone_Create_Character& units) {
  List<int> cards;
  for (const auto* unit : units.CreateCharacterInfos())
    cards.push_back(unit->CharacterCard()->BattleCard()->CardID());
  FillPools(cards);
}

BattleReferee& BattleReferee::Prepare(
    const S2C_Battle_Zone_Create_Character& units, int map, float limit, const List<List<int>>& sides) {
  engine::Scenes::Load("scene_empty");
  auto& referee = engine::Scenes::Active().AddChild("Referee").Add<BattleReferee>();
  NetworkManager::Instance().SetBattleZoneType(BattleZoneType::PVE);  // in which all rules are the client's
  GridManager::Instance().InitializeMapData(map, false);
  FillPools(units);
  referee.m_bEnablePVEAIProcess = true;
  for (const int side : {0, 1}) {
    BattleUserInfo& user = *referee.m_BattleUserInfo.emplace_back(std::make_shared<BattleUserInfo>());
    user.UAID = NetworkManager::Instance().AccountUID + side;
    user.MasterySkills = sides[side];
  }
  referee.RecvCreateCharacter(units);
  referee.BattleRoundLimitTime = limit;
  return referee;
}

BattleResultType BattleReferee::Decide() {
  OnTold = {this, [this](const Packet& event) { events.push_back(event); }};
  m_eCurrentBattleState = BattleGameState::Play;
  const int last = static_cast<int>(BattleRoundLimitTime / engine::Clock::FixedStep) + 1;
  for (int step = 0; result_ == BattleResultType::None && step <= last; ++step)
    engine::RunFrame(engine::Clock::FixedStep);
  return result_ == BattleResultType::None ? BattleResultType::Draw : result_;  // one whose steps fail ends, too
}

void BattleReferee::OnFixedStep() {
  if (m_eCurrentBattleState != BattleGameState::Play) return;
  ProcessPVEBattleAI();
  fBattlePlayTime += engine::Clock::delta;
}

Shared<BattleUserInfo> BattleReferee::GetMasteryOwner(const BattleCharacter& unit) const {
  return m_BattleUserInfo[unit.Enemy];
}

void BattleReferee::ProcessPVEBattleAI() {
  result_ = ProcessFight(engine::Clock::delta);
  if (result_ != BattleResultType::None) m_eCurrentBattleState = BattleGameState::RoundEnd;
}

void BattleReferee::CharacterDie(int characterID, int cellIndex, bool suicideBombing, int soulPoint, int uaid) {
  Tell<S2C_Battle_Zone_Character_Die>(characterID, cellIndex, suicideBombing, soulPoint, uaid);
  BattleManager::CharacterDie(characterID, cellIndex, suicideBombing, soulPoint, uaid);
}
