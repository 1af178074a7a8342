#include "battle_view/battle_game_user_info.h"

#include "protocol/battle_zone_generated.h"

void BattleGameUserInfo::UpdateData(const NetworkVeltrane::BattleZoneUserInfo& record) {
  UserUAID = record.UAID();
  UserName = record.NickName();
  UserLevel = record.Level();
  UserClass = record.Class();
  AvatarID = record.AvatarID();
  CardDeckList.clear();
  for (const auto* card : record.DeckInfo())
    if (card) CardDeckList.push_back({card->Deck(), card->Index(), card->Level()});
  MaxBattleEnergy = record.BattleEnergyMax();
  BattleEnergy = record.BattleEnergy();
  TeamType = record.TeamType();
  LocationType = record.LocationType();
  MasterySkills = record.MasterySkills();
  Emoticons = record.Emoticons();
  UserAIDataID = record.AIDataID();
}
