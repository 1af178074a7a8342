#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class ItemIcon;

// The intro of a duel or a co-op battle, with the avatars, names and classes of the two players.
class VersusEffect : public Component {
 public:
  // Set these values before OnStart, which shows them. In a co-op battle, "Enemy" is the partner.
  std::string MyNickName, MyGuildName, EnemyNickName, EnemyGuildName;
  int MyClassValue = 0, EnemyClassValue = 0;

  Ref<Picture> My_AvatarImage, VS_My_ClassIcon, Enemy_AvatarImage, VS_Enemy_ClassIcon;
  Ref<Label> VS_My_NameText, VS_My_GuildNameText, VS_My_CalssValue;
  Ref<Label> VS_Enemy_NameText, VS_Enemy_GuildNameText, VS_Enemy_CalssValue;
  Ref<SceneObject> DeckInfoObject;  // shows the deck if both players have the same one (MirrorMode); otherwise hidden
  List<Ref<ItemIcon>> DeckCardList;
  Ref<Tween> DeckInfoCheckTweener;  // the deck appears when this motion ends
  bool NeedShowCardDeckInfo = false;

  void ShowCardDeckInfo();

  void OnStart() override;
};
