#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class ItemIcon;

// Introduces the two opponents, or in co-op the two partners. BattleUI sets the names before it starts.
class VersusEffect : public Component {
 public:
  std::string MyNickName, MyGuildName, EnemyNickName, EnemyGuildName;
  int MyClassValue = 0, EnemyClassValue = 0;

  Ref<Picture> My_AvatarImage, VS_My_ClassIcon, Enemy_AvatarImage, VS_Enemy_ClassIcon;
  Ref<Label> VS_My_NameText, VS_My_GuildNameText, VS_My_CalssValue;
  Ref<Label> VS_Enemy_NameText, VS_Enemy_GuildNameText, VS_Enemy_CalssValue;
  Ref<SceneObject> DeckInfoObject;  // the deck that both play in the mirror mode
  List<Ref<ItemIcon>> DeckCardList;
  Ref<Tween> DeckInfoCheckTweener;  // the deck appears when this motion ends
  bool NeedShowCardDeckInfo = false;

  void ShowCardDeckInfo();

  void OnStart() override;
};
