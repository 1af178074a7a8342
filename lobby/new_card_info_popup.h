#pragma once
#include "engine/film.h"
#include "lobby/card_views.h"
#include "ui/ui_popup_base.h"

class ItemIcon;
class LobbyCard;

// Shows all details of a card. The player can also level the card up here, or put it into the deck.
class NewCardInfoPopup : public UIPopupBase {
 public:
  Ref<Picture> videoImage;
  Ref<engine::VideoPlayer> Video;
  Ref<Picture> cover, coverCard;  // shown until the video plays, or always for a card without one
  Ref<Picture> CardGradeIcon, Card_GradeBG, Card_Image, Card_Frame, Card_RatingFrame;
  Ref<ItemIcon> Card_ClassType;
  List<Ref<Picture>> Stars;
  Ref<SceneObject> Star, AllStars;  // one of them is shown: AllStars for five stars, Star for fewer
  Ref<Label> CharacterName, LevelText;
  Ref<Slider> Gauge;
  Ref<Label> GaugeCount;
  Ref<SceneObject> MAXGauge;
  Ref<Picture> RepresentOn, RepresentOff;  // RepresentOn: the card is the player's portrait; RepresentOff: it could be
  Ref<SceneObject> Battle, Info, Skill;
  Ref<Rectangle> SkillInfoBG;
  Ref<Label> Battle_Dec;
  Ref<Label> Info_HP, Info_SP, Info_ATTACK, Info_DEFFENCE, Info_ATTACK_SPEED, Info_SKILL_DEFFENCE, Info_CRITICAL,
      Info_ATTACK_RANGE, Info_CRITICAL_CHANCE, Info_MOVE_SPEED;
  Ref<Label> Info_NextHP, Info_NextATTACK, Info_NextDEFFENCE, Info_NextATTACK_SPEED;
  List<CardInfoStatusIcon> skillStatusIcon;
  Ref<Button> UseBtn;
  Ref<Button> LevelupOnBtn, LevelupOffBtn;  // one of them is shown
  Ref<Label> LevelupOnText, LevelupOnValueText, LevelupOffValueText;
  Ref<Picture> LevelupGoldIcon, LevelupRewardIcon;
  bool ShowLevelupGoldInfo = true;  // LevelupOnBtn shows the price, otherwise the reward
  int LevelupGoldCost = 0, LevelupRewardPoint = 0;
  float LevelupOnBtnUpdateTime = 0;  // seconds since LevelupOnBtn switched between price and reward
  Ref<Button> CloseBtn, StarUpBtn;
  Ref<LobbyCard> CurlobbyCard;
  int star = 1;  // the stats are shown for this number of stars
  bool NeedVideoPause = false;
  Ref<SceneObject> TutorialObj;

  static Ref<NewCardInfoPopup> ShowCardInfoPopup(Ref<LobbyCard> lobbyCard, Action<> action);
  void SetPopup(Ref<LobbyCard> lobbyCard);
  void Refresh(bool bInitializeVideo);
  void SetVideoPause(bool Pause);
  void OnClickUse();
  void OnClickClose();
  void OnClickStarUP();
  void OnClickCardUpgrade();
  void OnClickPreferCard();
  void SetInfoData(int CardID, int CurStatsID, int NextStatsID, int star);

  void OnClick_Close() override { OnClickClose(); }
  void OnCreated() override;
  void OnFixedStep() override;

 private:
  void StartVideo(const std::string& path);
  void ShowPictures();
  void ShowProgress();
  void ShowStats();
  void ShowBonuses(const List<int>& ids);
  void RefreshLevelupButton(bool enable, const std::string& text);
  void RefreshLevelupOnButton(bool showGold, int value);
};
