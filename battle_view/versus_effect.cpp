#include "battle_view/versus_effect.h"

#include "account/user_info_manager.h"
#include "battle_view/battle_manager.h"
#include "core/tween.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/progress_tables.h"
#include "ui/item_icon.h"
#include "ui/portrait.h"

COMPONENT(VersusEffect, Component) {
  FIELDS(My_AvatarImage, Enemy_AvatarImage, VS_My_NameText, VS_My_GuildNameText, VS_Enemy_NameText,
      VS_Enemy_GuildNameText, VS_My_ClassIcon, VS_Enemy_ClassIcon, VS_My_CalssValue, VS_Enemy_CalssValue)
  OPTIONAL(DeckInfoObject, DeckCardList, DeckInfoCheckTweener)
}

static void ShowClass(Picture& icon, Label& value, int player_class) {
  icon.SetObjectActive(player_class > 0);
  value.SetObjectActive(player_class > 0);
  value.text = engine::ToText(player_class);
  if (const auto row = TBL::CLASSDATA_TABLE::FindById(player_class)) icon.sprite = row->ImagePath;
}

static void ShowDeckAfterMotion(VersusEffect& intro) {
  if (const Ref<Motion> motion = intro.DeckInfoCheckTweener ? intro.DeckInfoCheckTweener->tw : nullptr)
    motion->AlsoOnComplete({&intro, [&intro] { intro.ShowCardDeckInfo(); }});
}

static void FillDeckIcons(const VersusEffect& intro) {
  const auto& icons = intro.DeckCardList;
  const auto& cards = User().BattleMatchCardList;
  for (size_t i = 0; i < icons.size() && i < cards.size(); ++i)
    if (icons[i])
      icons[i]->SetRecordCardIcon(
          cards[i].CardID, cards[i].CardLevel, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, false);
}

void VersusEffect::OnStart() {
  const int other_players_avatar = Battle().UserAvatarID;
  ShowAvatar(*Enemy_AvatarImage, other_players_avatar, AvatarPictureKind::Battle);
  VS_Enemy_NameText->text = EnemyNickName;
  VS_Enemy_GuildNameText->text = EnemyGuildName;
  ShowClass(*VS_Enemy_ClassIcon, *VS_Enemy_CalssValue, EnemyClassValue);
  ShowAvatar(*My_AvatarImage, Battle().MyAvatarID, AvatarPictureKind::Battle);
  VS_My_NameText->text = MyNickName;
  VS_My_GuildNameText->text = MyGuildName;
  ShowClass(*VS_My_ClassIcon, *VS_My_CalssValue, MyClassValue);
  const bool is_mirror_mode = Network().BattleZoneType == BattleZoneType::MirrorMode;
  NeedShowCardDeckInfo = is_mirror_mode && !BattleManager::IsTutorial();
  if (NeedShowCardDeckInfo && !DeckCardList.empty()) {
    FillDeckIcons(*this);
    ShowDeckAfterMotion(*this);
  }
}

void VersusEffect::ShowCardDeckInfo() {
  if (DeckInfoObject) DeckInfoObject->SetActive(true);
}
