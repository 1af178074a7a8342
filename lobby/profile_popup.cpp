#include "lobby/profile_popup.h"

#include "account/card_data_info.h"
#include "account/mastery_info_data.h"
#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "core/string_util.h"
#include "lobby/badge_icon.h"
#include "lobby/panel_holder.h"
#include "progression/mastery.h"
#include "protocol/rules.h"
#include "tables/avatar_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/item_icon.h"
#include "ui/portrait.h"
#include "ui/scrolling.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(ProfilePopup, UIPopupBase) {
  FIELDS(CharacterImageBG, UserCharacterImage, DecoImage, ClassIcon, RankingIcon, LevelIcon, UID, Level, NicName,
      Trophy, ClassText, RankingText, SeasonPossible, SeasonImpossible, CurSeasonOn, PrevSeasonOn, SeasonData,
      CurSeasonBtn, PrevSeasonBtn, SeasonClassIcon, SeasonClass, SeasonPlay, SeasonWin)
  FIELDS(PlayDate, PVPWin, PVPWinRate, TrophyCount, CardCount, CollectionCount, MazeThemeNameList,
      MazeThemePlayCountList, MasteryIconList, DeckListIcon, BadgePanel, SeasonOn, DisableSeason, NonBadge, badgeScroll)
  FIELDS(seasonTime, SeasonEnableTrophy, SEasonEnableRank, PrevSeasonTrophy, PrevSeasonRanking, CurSeasonMaxTrophy,
      CurSeasonMaxRanking, COOP_MaxRound, ChangeNicname)
  OPTIONAL(toggle, masteryToggle)
  CALLS(UpdateMasteryDeck, OnClickSeason, OnClickNickNameChange)
}

static constexpr int MinTrophiesForPreviousSeason = 4000;

static void SetSpriteUnlessEmpty(const Ref<Picture>& picture, const std::string& sprite) {
  if (!sprite.empty()) picture->sprite = sprite;
}
static std::string ClassPicture(int id) {
  const auto row = TBL::CLASSDATA_TABLE::FindById(id);
  return row ? row->ImagePath : "";
}

Ref<ProfilePopup> ProfilePopup::ShowProfilePopup(Shared<ProfileDataInfo> info) {
  return OpenWindow<ProfilePopup>("ProfilePopup", info);
}

// Keeps the player's own profile up to date while it is open.
void ProfilePopup::OnCreated() {
  UIPopupBase::OnCreated();
  User().AmountsChanged.Add({this, [this] {
    if (!shown() || infoData->UAID != User().AccountUID) return;
    infoData->Trophy = infoData->TotalTrophyCount = User().m_iTrophy;
    ShowOwnAccount();
    ShowStatistics();
  }});
}

void ProfilePopup::SetPopup(Shared<ProfileDataInfo> info) {
  infoData = info;
  const bool is_own = info->UAID == User().AccountUID;
  if (is_own)
    ShowOwnAccount();
  else
    ShowOtherPlayer();
  ChangeNicname->SetObjectActive(is_own);
  RankingText->text = engine::ToText(info->CurRank);
  for (const Ref<ToggleGroup>& group : {toggle, masteryToggle}) {
    if (!group) continue;
    group->SetAllOff();
    if (const Ref first_toggle = group->object().GetInChildren<Toggle>()) first_toggle->SetQuietly(true);
  }
  // Shows the first mastery deck. SetAllOff may have changed curIndex, since the toggles call UpdateMasteryDeck.
  curIndex = 0;
  ShowStatistics();
  ShowSeason(/*is_current=*/true);
  ShowMazes();
  ShowMasteries();
  ShowDeck();
  ShowBadges();
}

// ---- the player ----

void ProfilePopup::ShowOwnAccount() {
  infoData->DeckList.clear();
  infoData->LevelList.clear();
  for (const auto& card : User().GetCurDeckCardList()) {
    infoData->DeckList.push_back(card ? card->CardID : 0);
    infoData->LevelList.push_back(card ? card->Level : 0);
  }
  infoData->MasteryDeckList = User().UserMasteryDeckInfoList;
  if (const auto lobby = UI().LobbyUIPanelHolder) {
    CharacterImageBG->sprite = *lobby->characterIconBG->sprite;
    UserCharacterImage->sprite = *lobby->characterIcon->sprite;
    DecoImage->sprite = *lobby->characterIconDeco->sprite;
  }
  ShowIdentity({.name = User().UserName,
      .uid = User().UserUID,
      .trophies = User().m_iTrophy,
      .player_class = User().m_iClass,
      .level = User().m_level});
}

void ProfilePopup::ShowOtherPlayer() {
  const ProfileDataInfo& info = *infoData;
  const int previous_season_class = std::max(UserInfoManager::GetClass(info.PrevSeasonTrophy), 1);
  ShowPortrait(info.preferCardID, previous_season_class, *CharacterImageBG, *UserCharacterImage, *DecoImage);
  ShowIdentity({.name = info.NickName,
      .uid = info.UID,
      .trophies = info.Trophy,
      .player_class = std::max(info.Class, 1),  // can be 0 in the profile of a deleted account
      .level = std::max(info.Level, 1)});
}

void ProfilePopup::ShowIdentity(const Identity& player) {
  NicName->text = player.name;
  UID->text = player.uid;
  Trophy->text = engine::ToText(player.trophies);
  ClassText->text = engine::ToText(player.player_class);
  SetSpriteUnlessEmpty(ClassIcon, ClassPicture(player.player_class));
  Level->text = engine::ToText(player.level);
  if (const auto row = TBL::NOLLOLEVELDATA_TABLE::FindById(player.level)) LevelIcon->sprite = row->ImagePath;
}

void ProfilePopup::OnClickNickNameChange() { UI().ShowNickNameChangePopup(); }

void ProfilePopup::OnClick_Close() {
  UI().UserProfilePopup = nullptr;
  UIPopupBase::OnClick_Close();
}

// ---- statistics, seasons, mazes and masteries ----

// A player without a rank is shown with "=" and 0 trophies.
static void ShowRank(const Ref<Label>& rank_text, const Ref<Label>& trophy_text, int rank, int trophies) {
  rank_text->text = rank != 0 ? engine::ToText(rank) : "=";
  trophy_text->text = rank != 0 ? StringUtil::Goods(trophies) : "0";
}

void ProfilePopup::ShowStatistics() {
  const ProfileDataInfo& info = *infoData;
  const bool has_enough_trophies = info.Trophy >= MinTrophiesForRank;
  RankingIcon->SetObjectActive(has_enough_trophies);
  SeasonOn->SetActive(has_enough_trophies);
  ClassIcon->SetObjectActive(!has_enough_trophies);
  DisableSeason->SetActive(!has_enough_trophies);

  PVPWin->text = StringUtil::Goods(info.PvpWinCount);
  PVPWinRate->text = engine::Format("{0:0.#}%", info.PvpWinRate);
  TrophyCount->text = StringUtil::Goods(info.TotalTrophyCount);
  PlayDate->text = StringUtil::Goods(std::max(info.dateTime.Days(), 1));
  CardCount->text = StringUtil::Goods(info.TotalCardCount);
  CollectionCount->text = StringUtil::Goods(info.CardCollectionCount);
  COOP_MaxRound->text = StringUtil::Goods(info.MaxCoopRound);
  ShowRank(PrevSeasonRanking, PrevSeasonTrophy, info.PrevRank, info.PrevTrophy);
  ShowRank(CurSeasonMaxRanking, CurSeasonMaxTrophy, info.MaxAllRank, info.MaxAllTrophy);
  SEasonEnableRank->text = engine::ToText(info.CurRank);
  SeasonEnableTrophy->text = StringUtil::Goods(info.Trophy);

  SeasonPossible->SetActive(has_enough_trophies);
  SeasonImpossible->SetActive(!has_enough_trophies);
  seasonTime->text = "";
  if (!has_enough_trophies) {
    Countdown::Stop(seasonTime->object());
    return;
  }
  ExpiredTime = User().SeasonEndTime;
  Countdown::Start(seasonTime->object(), ExpiredTime,
      {this, [this](TimeSpan left) { seasonTime->text = Countdown::Text(left); }},
      {this, [this] { seasonTime->text = ""; }});
}

void ProfilePopup::ShowSeason(bool is_current) {
  const ProfileDataInfo& info = *infoData;
  const int trophies = is_current ? info.CurSeasonTrophy : info.PrevSeasonTrophy;
  CurSeasonOn->SetActive(is_current);
  PrevSeasonOn->SetActive(!is_current);
  SeasonClass->text = "";
  SeasonPlay->text = StringUtil::Goods(is_current ? info.CurSeasonPlay : info.PrevSeasonPlay);
  SeasonWin->text = StringUtil::Goods(is_current ? info.CurSeasonWin : info.PrevSeasonWin);
  SeasonData->SetActive(is_current || trophies >= MinTrophiesForPreviousSeason);
  SetSpriteUnlessEmpty(SeasonClassIcon, ClassPicture(UserInfoManager::GetClass(trophies)));
}

void ProfilePopup::OnClickSeason() {
  const bool is_current = !CurSeasonOn->active();
  ShowSeason(is_current);
  const ProfileDataInfo& info = *infoData;
  // After a click, these two numbers must have no thousands separators, unlike when ShowSeason shows them.
  SeasonPlay->text = engine::ToText(is_current ? info.CurSeasonPlay : info.PrevSeasonPlay);
  SeasonWin->text = engine::ToText(is_current ? info.CurSeasonWin : info.PrevSeasonWin);
}

void ProfilePopup::ShowMazes() {
  const auto& themes = TBL::MAZETHEMEDATA_TABLE::RowsRef();
  for (size_t i = 0; i < MazeThemeNameList.size(); ++i) {
    const bool has_theme = i < themes.size();
    MazeThemeNameList[i]->text = has_theme ? TBL::Text(themes[i]->MazeMapNameID) : "";
    const auto found = has_theme ? infoData->MazeInfoDic.find(themes[i]->MazeThemeID) : infoData->MazeInfoDic.end();
    MazeThemePlayCountList[i]->text = found != infoData->MazeInfoDic.end() ? StringUtil::Goods(found->second) : "0";
  }
}

void ProfilePopup::UpdateMasteryDeck(int index) {
  if (index == curIndex) return;
  curIndex = index;
  ShowMasteries();
}

void ProfilePopup::ShowMasteries() {
  const auto index = static_cast<size_t>(curIndex);
  if (index >= infoData->MasteryDeckList.size()) return;
  const auto& masteries = infoData->MasteryDeckList[index]->infoList;
  for (size_t i = 0; i < std::min(MasteryIconList.size(), masteries.size()); ++i)
    MasteryIconList[i]->SetIcon(masteries[i]);
}

// ---- the deck and the badges ----

void ProfilePopup::ShowDeck() {
  const ProfileDataInfo& info = *infoData;
  for (size_t i = 0; i < DeckListIcon.size(); ++i) {
    const bool is_known = i < info.DeckList.size() && TBL::CARDDATA_TABLE::FindById(info.DeckList[i]);
    DeckListIcon[i]->SetObjectActive(is_known);
    if (!is_known) continue;
    const int level = i < info.LevelList.size() ? info.LevelList[i] : 0;
    DeckListIcon[i]->SetRecordCardIcon(info.DeckList[i], level, SpriteAlignment::TopCenter,
        SpriteAlignment::BottomCenter, /*shows_placeholder=*/false);
  }
}

void ProfilePopup::ShowBadges() {
  struct badgeDataInfo {
    Shared<const TBL::BADGEDATA> badgeData;
    int value;
  };
  List<badgeDataInfo> badges;
  for (size_t i = 0; i < infoData->BadgeList.size(); ++i)
    if (const auto row = TBL::BADGEDATA_TABLE::FindById(infoData->BadgeList[i]))
      badges.push_back({row, infoData->BadgeValueList[i]});
  std::ranges::stable_sort(badges, {}, [](const badgeDataInfo& badge) { return badge.badgeData->BadgeSortNumber; });
  NonBadge->SetActive(badges.empty());
  while (badgeIconList.size() < badges.size()) {
    const Ref<BadgeIcon> icon = PrefabConstData::Make("BadgeIcon", *BadgePanel)->Get<BadgeIcon>();
    icon->checkPos.Add({this, [this](Ref<BadgeIcon> pressed) { SetScrollViewBadgeIconSelectContens(pressed); }});
    badgeIconList.push_back(icon);
  }
  for (size_t i = 0; i < badgeIconList.size(); ++i) {
    badgeIconList[i]->SetObjectActive(i < badges.size());
    if (i < badges.size()) badgeIconList[i]->SetBadgeIcon(*badges[i].badgeData, badges[i].value);
  }
  badgeScroll->SetVerticalPosition(1);
}

void ProfilePopup::SetScrollViewBadgeIconSelectContens(Ref<BadgeIcon> icon) {
  ScrollIntoView(*badgeScroll, icon->object());
}
