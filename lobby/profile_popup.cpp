#include "lobby/profile_popup.h"

#include "account/card_data_info.h"
#include "account/mastery_info_data.h"
#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "core/string_util.h"
#include "lobby/badge_icon.h"
#include "lobby/panel_holder.h"
#include "progression/mastery.h"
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

static constexpr int RankedFrom = 4200, SeasonShownFrom = 4000;  // trophies

static void Show(const Ref<Picture>& picture, const std::string& sprite) {
  if (!sprite.empty()) picture->sprite = sprite;
}
static std::string ClassPicture(int id) {
  const auto row = TBL::CLASSDATA_TABLE::FindById(id);
  return row ? row->ImagePath : "";
}

Ref<ProfilePopup> ProfilePopup::ShowProfilePopup(Shared<ProfileDataInfo> info) {
  return OpenWindow<ProfilePopup>("ProfilePopup", info);
}

// The player's own profile is kept up to date while it is open.
void ProfilePopup::OnCreated() {
  UIPopupBase::OnCreated();
  User().AmountsChanged.Add({this, [this] {
    if (!shown() || infoData->UAID != User().AccountUID) return;
    infoData->Trophy = infoData->TotalTrophyCount = User().m_iTrophy;
    ShowOwn();
    ShowFigures();
  }});
}

void ProfilePopup::SetPopup(Shared<ProfileDataInfo> info) {
  infoData = info;
  const bool own = info->UAID == User().AccountUID;
  if (own) {
    ShowOwn();
  } else {
    ShowOther();
  }
  ChangeNicname->SetObjectActive(own);
  RankingText->text = engine::ToText(info->CurRank);
  for (const Ref<ToggleGroup>& group : {toggle, masteryToggle}) {
    if (!group) continue;
    group->SetAllOff();
    if (const Ref first = group->object().GetInChildren<Toggle>()) first->SetQuietly(true);
  }
  curIndex = 0;  // after SetAllOff, whose callback sets it
  ShowFigures();
  ShowSeason(true);
  ShowMazes();
  ShowMasteries();
  for (size_t i = 0; i < DeckListIcon.size(); ++i) {
    const bool known = i < info->DeckList.size() && TBL::CARDDATA_TABLE::FindById(info->DeckList[i]);
    DeckListIcon[i]->SetObjectActive(known);
    if (known)
      DeckListIcon[i]->SetRecordCardIcon(info->DeckList[i], i < info->LevelList.size() ? info->LevelList[i] : 0,
          SpriteAlignment::TopCenter, SpriteAlignment::BottomCenter, false);
  }
  ShowBadges();
}

// ---- the player ----

void ProfilePopup::ShowOwn() {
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
  ShowStanding(User().UserName, User().UserUID, User().m_iTrophy, User().m_iClass, User().m_level);
}

void ProfilePopup::ShowOther() {
  const ProfileDataInfo& info = *infoData;
  const int reached = std::max(UserInfoManager::GetClass(info.PrevSeasonTrophy), 1);
  ShowPortrait(info.preferCardID, reached, *CharacterImageBG, *UserCharacterImage, *DecoImage);
  ShowStanding(info.NickName, info.UID, info.Trophy, info.Class, info.Level);
}

void ProfilePopup::ShowStanding(
    const std::string& name, const std::string& uid, int trophies, int of_class, int level) {
  NicName->text = name;
  UID->text = uid;
  Trophy->text = engine::ToText(trophies);
  ClassText->text = engine::ToText(of_class);
  Show(ClassIcon, ClassPicture(of_class));
  Level->text = engine::ToText(level);
  if (const auto row = TBL::NOLLOLEVELDATA_TABLE::FindById(level)) LevelIcon->sprite = row->ImagePath;
}

void ProfilePopup::OnClickNickNameChange() { UI().ShowNickNameChangePopup(); }

void ProfilePopup::OnClick_Close() {
  UI().UserProfilePopup = nullptr;
  UIPopupBase::OnClick_Close();
}

// ---- battles, seasons and collection ----

static void ShowRank(const Ref<Label>& rank_text, const Ref<Label>& trophy_text, int rank, int trophies) {
  rank_text->text = rank != 0 ? engine::ToText(rank) : "=";
  trophy_text->text = rank != 0 ? StringUtil::Goods(trophies) : "0";
}

void ProfilePopup::ShowFigures() {
  const ProfileDataInfo& info = *infoData;
  const bool ranked = info.TotalTrophyCount >= RankedFrom;
  RankingIcon->SetObjectActive(ranked);
  SeasonOn->SetActive(ranked);
  ClassIcon->SetObjectActive(!ranked);
  DisableSeason->SetActive(!ranked);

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

  const bool in_season = info.Trophy >= RankedFrom;
  SeasonPossible->SetActive(in_season);
  SeasonImpossible->SetActive(!in_season);
  seasonTime->text = "";
  if (!in_season) return Countdown::Stop(seasonTime->object());
  ExpiredTime = User().SeasonEndTime;
  Countdown::Start(seasonTime->object(), ExpiredTime,
      {this, [this](TimeSpan left) { seasonTime->text = Countdown::Text(left); }},
      {this, [this] { seasonTime->text = ""; }});
}

void ProfilePopup::ShowSeason(bool current) {
  const ProfileDataInfo& info = *infoData;
  const int trophies = current ? info.CurSeasonTrophy : info.PrevSeasonTrophy;
  CurSeasonOn->SetActive(current);
  PrevSeasonOn->SetActive(!current);
  SeasonClass->text = "";
  SeasonPlay->text = StringUtil::Goods(current ? info.CurSeasonPlay : info.PrevSeasonPlay);
  SeasonWin->text = StringUtil::Goods(current ? info.CurSeasonWin : info.PrevSeasonWin);
  SeasonData->SetActive(current || trophies >= SeasonShownFrom);
  Show(SeasonClassIcon, ClassPicture(UserInfoManager::GetClass(trophies)));
}

void ProfilePopup::OnClickSeason() {
  const bool current = !CurSeasonOn->active();
  ShowSeason(current);
  const ProfileDataInfo& info = *infoData;  // the numbers below have no thousands separators
  SeasonPlay->text = engine::ToText(current ? info.CurSeasonPlay : info.PrevSeasonPlay);
  SeasonWin->text = engine::ToText(current ? info.CurSeasonWin : info.PrevSeasonWin);
}

void ProfilePopup::ShowMazes() {
  const auto& themes = TBL::MAZETHEMEDATA_TABLE::RowsRef();
  for (size_t i = 0; i < MazeThemeNameList.size(); ++i) {
    const bool known = i < themes.size();
    MazeThemeNameList[i]->text = known ? TBL::Text(themes[i]->MazeMapNameID) : "";
    const auto plays = known ? infoData->MazeInfoDic.find(themes[i]->MazeThemeID) : infoData->MazeInfoDic.end();
    MazeThemePlayCountList[i]->text = plays != infoData->MazeInfoDic.end() ? StringUtil::Goods(plays->second) : "0";
  }
}

void ProfilePopup::UpdateMasteryDeck(int id) {
  if (id == curIndex) return;
  curIndex = id;
  ShowMasteries();
}

void ProfilePopup::ShowMasteries() {
  const auto at = static_cast<size_t>(curIndex);
  if (at >= infoData->MasteryDeckList.size()) return;
  const auto& masteries = infoData->MasteryDeckList[at]->infoList;
  for (size_t i = 0; i < std::min(MasteryIconList.size(), masteries.size()); ++i)
    MasteryIconList[i]->SetIcon(masteries[i]);
}

// ---- badges ----

void ProfilePopup::ShowBadges() {
  struct badgeDataInfo {
    Shared<const TBL::BADGEDATA> badgeData;
    int value;
  };
  List<badgeDataInfo> badges;
  for (size_t i = 0; i < infoData->BadgeList.size(); ++i)
    if (const auto row = TBL::BADGEDATA_TABLE::FindById(infoData->BadgeList[i]))
      badges.push_back({row, infoData->BadgeValueList[i]});
  std::ranges::stable_sort(badges, {}, [](const badgeDataInfo& one) { return one.badgeData->BadgeSortNumber; });
  NonBadge->SetActive(badges.empty());
  while (badgeIconList.size() < badges.size()) {
    const Ref<BadgeIcon> icon = PrefabConstData::Make("BadgeIcon", *BadgePanel)->Get<BadgeIcon>();
    icon->checkPos.Add({this, [this](Ref<BadgeIcon> tapped) { SetScrollViewBadgeIconSelectContens(tapped); }});
    badgeIconList.push_back(icon);
  }
  for (size_t i = 0; i < badgeIconList.size(); ++i) {
    badgeIconList[i]->SetObjectActive(i < badges.size());
    if (i < badges.size()) badgeIconList[i]->SetBadgeIcon(*badges[i].badgeData, badges[i].value);
  }
  badgeScroll->SetVertical(1);
}

void ProfilePopup::SetScrollViewBadgeIconSelectContens(Ref<BadgeIcon> icon) {
  ScrollIntoView(*badgeScroll, icon->object());
}
