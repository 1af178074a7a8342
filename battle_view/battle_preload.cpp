#include "account/user_info_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_game_user_info.h"
#include "battle_view/battle_manager.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "net/network_manager.h"
#include "tables/avatar_tables.h"
#include "tables/battle_tables.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/mode_tables.h"
#include "ui/ui_manager.h"

using namespace TBL;

static constexpr int TutorialCards[] = {
    1011000, 1019000, 1011000, 2001000, 1024000, 1002000, 1003000, 1001000, 1009000, 1005000, 1014000};

static void AddMonsterPools(const List<int>& rounds) {  // BATTLEROUNDDATA ids
  for (const int round : rounds)
    if (const auto row = BATTLEROUNDDATA_TABLE::FindById(round))
      for (const int monster : row->Monster_ID)
        ObjectPoolManager::Instance().AddCharacterPool(monster, /*preload=*/true);
}

static void AddMonsterPoolsOfMap() {
  if (IsMaze(Network().BattleZoneType)) {
    if (const auto map = MAZEMAPDATA_TABLE::FindById(Network().BattleMapID)) AddMonsterPools(map->RoundDataID);
  } else if (IsCoop(Network().BattleZoneType)) {
    if (const auto map = COOPMAPDATA_TABLE::FindById(Network().BattleMapID)) AddMonsterPools(map->RoundDataID);
  }
}

static void SetAvatars(BattleManager& battle) {
  battle.MyAvatarID = battle.UserAvatarID = 0;
  for (const auto& user : Network().BattleGameUserInfos)
    (user->UserUAID == Network().AccountUID ? battle.MyAvatarID : battle.UserAvatarID) = user->AvatarID;
  if (battle.MyAvatarID == 0) battle.MyAvatarID = TBL::DefaultAvatar;  // 0 stands for the default avatar
  if (UI().IsTutorial) battle.UserAvatarID = TBL::DefaultAvatar;
}

// Creates the pool for the effect of a support or utility card. Stores the pool's name in `names`, under the card's id.
static void AddCardEffectPool(int card, const std::string& path, std::map<int, std::string>& names) {
  const engine::AssetRef effect =
      path.empty() ? nullptr : ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template);
  if (!effect) return;
  ObjectPoolManager::Instance().AddEffectPool(effect, /*preload=*/true);
  names[card] = effect->name();
}

static void AddCardPools(BattleManager& battle) {
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  for (const BattleMatchCardInfo& card : User().BattleMatchCardList) {
    const auto row = CARDDATA_TABLE::FindById(card.CardID);
    if (!row) continue;
    switch (row->CardType) {
      case E_CARDTYPE::Support:
        AddCardEffectPool(card.CardID, row->AddSupportEffectPrefab, battle.m_SupportEffectName);
        break;
      case E_CARDTYPE::Trap: pools.AddTrapPool(card.CardID, /*preload=*/true); break;
      case E_CARDTYPE::Util:
        if (const auto util = UTILCOMMONDATA_TABLE::FindById(card.CardID))
          AddCardEffectPool(card.CardID, util->UtilUsePrefab, battle.m_UtilEffectName);
        break;
      default: pools.AddCharacterPool(card.CardID, /*preload=*/true);
    }
  }
}

void PreloadBattleEffects(BattleManager& battle) {
  // Creates the pool for an effect, if there is an effect with this name. Always returns the name.
  const auto add_pool = [](const std::string& name) {
    if (PrefabConstData::IsExistPrefabInfo(name))
      ObjectPoolManager::Instance().AddEffectPool(PrefabConstData::GetPrefab(name), /*preload=*/true);
    return name;
  };
  battle.SoulPointEffectName = add_pool("Common_SoulEat_Force");
  battle.SoulPointHitEffectName = add_pool("Common_SoulEat_Force_Hit");
  battle.CardReloadEffectName = add_pool("UI_Card_Flash_05");
  battle.SoulAttackEffectName = add_pool("Common_SoulEat_Enemy");
  battle.SoulAttackHitEffectName = add_pool("UI_SoulPoint_Hit_03");
  battle.BattleRoundSoulAttackEffectName = add_pool("Common_SoulEat_Enemy_01");
  add_pool("Common_SoulEat_Force_01");
  battle.MyAvatarSoulChargeEffectName = add_pool("FX_SoulCharge_01");
  battle.EnemyAvatarSoulChargeEffectName = add_pool("FX_SoulCharge_03");
  // These two effects need no pool, since PlatformCharacter creates them itself.
  battle.MyAvatarFullSoulChargeEffectName = "FX_SoulCharge_01_Full";
  battle.EnemyAvatarFullSoulChargeEffectName = "FX_SoulCharge_03_Full";
  for (const char* name : {"Summon_Monster_03", "FX_DropCoin_001", "FX_DropPawn_001", "Common_Victory_Force_01",
           "Common_Die_Force_02", "Common_Victory_Enemy_01", "UI_SoulPoint_Atk_01"})
    add_pool(name);
  battle.ChainLightningProjectTileEffectName = add_pool("EFF_ChainLightning");
}

void PreloadBattle() {
  if (UI().IsTutorial) {
    auto& cards = User().BattleMatchCardList;
    cards.clear();
    for (const int card : TutorialCards) cards.push_back({card, 1});
  } else {
    AddMonsterPoolsOfMap();
  }
  SetAvatars(Battle());
  AddCardPools(Battle());
  PreloadBattleEffects(Battle());
}
