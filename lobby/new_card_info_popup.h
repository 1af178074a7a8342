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
  Ref<Picture> cover, coverCard;  // shown until the video plays; a card without a video always shows them
  Ref<Picture> CardGradeIcon, Card_GradeBG, Card_Image, Card_Frame, Card_RatingFrame;
  Ref<ItemIcon> Card_ClassType;
  List<Ref<Picture>> Stars;
  Ref<SceneObject> Star;      // shown for one to four stars
  Ref<SceneObject> AllStars;  // shown for five stars
  Ref<Label> CharacterName, LevelText;
  Ref<Slider> Gauge;
  Ref<Label> GaugeCount;
  Ref<SceneObject> MAXGauge;
  Ref<Picture> RepresentOn;   // shown if the card is the player's portrait
  Ref<Picture> RepresentOff;  // shown if the player can choose the card as portrait
  Ref<SceneObject> Battle, Info, Skill;
  Ref<Rectangle> SkillInfoBG;
  Ref<Label> Battle_Dec;
  Ref<Label> Info_HP, Info_SP, Info_ATTACK, Info_DEFFENCE, Info_ATTACK_SPEED, Info_SKILL_DEFFENCE, Info_CRITICAL,
      Info_ATTACK_RANGE, Info_CRITICAL_CHANCE, Info_MOVE_SPEED;
  // These labels show by how much the next level increases HP, attack, defence and attack speed.
  Ref<Label> Info_NextHP, Info_NextATTACK, Info_NextDEFFENCE, Info_NextATTACK_SPEED;
  List<CardInfoStatusIcon> skillStatusIcon;
  Ref<Button> UseBtn;
  Ref<Button> LevelupOnBtn;   // shown if the card can be levelled up now
  Ref<Button> LevelupOffBtn;  // shown if the player owns the card, but can't level it up now
  Ref<Label> LevelupOnText, LevelupOnValueText, LevelupOffValueText;
  Ref<Picture> LevelupGoldIcon, LevelupRewardIcon;
  bool ShowLevelupGoldInfo = true;  // LevelupOnBtn shows the price (true) or the reward (false)
  int LevelupGoldCost = 0, LevelupRewardPoint = 0;
  float LevelupOnBtnUpdateTime = 0;  // seconds since LevelupOnBtn switched between price and reward
  Ref<Button> CloseBtn, StarUpBtn;
  Ref<LobbyCard> CurlobbyCard;
  int star = 1;                 // number of stars for which the stats are shown; StarUpBtn changes this number
  bool NeedVideoPause = false;  // whether a video that is still loading must pause as soon as it is ready
  Ref<SceneObject> TutorialObj;

  // `action` is never called.
  static Ref<NewCardInfoPopup> ShowCardInfoPopup(Ref<LobbyCard> lobby_card, Action<> action);
  void SetPopup(Ref<LobbyCard> lobby_card);
  void Refresh(bool restarts_video);
  void SetVideoPause(bool is_paused);
  void OnClickUse();
  void OnClickClose();
  void OnClickStarUP();
  void OnClickCardUpgrade();
  void OnClickPreferCard();  // makes the card the player's portrait
  void SetInfoData(int card_id, int current_stats_id, int next_stats_id, int star_count);

  void OnClick_Close() override { OnClickClose(); }
  void OnCreated() override;
  void OnFixedStep() override;

 private:
  void StartVideo(const std::string& path);
  void ShowPictures();
  void ShowProgress();
  void ShowStats();
  void ShowBonuses(const List<int>& bonus_ids);
  // Shows LevelupOnBtn if `can_level_up` is true. Otherwise, shows LevelupOffBtn with the text `off_text`.
  void RefreshLevelupButton(bool can_level_up, const std::string& off_text);
  void RefreshLevelupOnButton(bool shows_price, int value);
};
