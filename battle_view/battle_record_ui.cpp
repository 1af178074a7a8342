#include "battle_view/battle_record_ui.h"

#include "core/prefab_const_data.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "engine/toggle.h"
#include "net/network_manager.h"
#include "protocol/profile_generated.h"
#include "tables/avatar_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/item_icon.h"
#include "ui/portrait.h"
#include "ui/ui_manager.h"

COMPONENT(BattleRecordItem, Component) {
  FIELDS(UserInfo, EnemyUserInfo, MazeInfo, VS, WinBG, LossBG, CoopBG, CoopBackBG, EnemyBaseBG, EnemyCoopBG,
      UserCharacterImage, EnemyCharacterImage, MonsterImage, UserLevelIcon, EnemyLevelIcon, MazeDifficulty)
  FIELDS(BattleTypeText, Round, BattleResult, BattleTime, UserLevel, UserNicName, UserTrophy, UserAddTrophy,
      EnemyUserLevel, EnemyUserNicName, EnemyUserTrophy, MazeName, MazeLevel, UserIconList, EnemyIconList)
  OPTIONAL(PerfectRecordText)
  CALLS(OnClickReport)
}
COMPONENT(BattleRecordUI, PageUI) {
  FIELDS(content, NoRecords, ReportPopup, ReportCompletePopup, report1, report2)
  CALLS(OnClickReport, OnClickReportClose, OnClickReportSend, OnClickReportCompleteClose, OnClickLobby)
}

using engine::ToText;
using TBL::Text;

// ---- the data of a record ----

void BattleRecordInfoData::SetRecordInfo(const NetworkVeltrane::BattleRecordInfo& record) {
  *this = {};
  time = SystemDef::ConvertFromUnixTimestamp(record.NRecordDate());
  BattleZoneType = record.EBattleZoneType();
  Round = record.NRound();
  UserWin = record.NWin() == 1;
  MazeID = record.NMazeID();
  if (const auto me = record.StMyPlayerRecordInfo()) {
    UserName = me->SNickname();
    UserLevel = me->NLevel();
    UserAvatarID = me->NAvatarID();
    UserTrophy = me->NTrophy();
    UserRewardTrophy = me->NRewardTrophy();
    PerfectRecordCount = me->NPerfectCount();
    UserDeckCardIDList = me->NDeckList();
    UserDeckCardLevelList = me->NLevelList();
  }
  if (const auto other = record.StYrPlayerRecordInfo()) {
    EnemyName = other->SNickname();
    EnemyLevel = other->NLevel();
    EnemyAvatarID = other->NAvatarID();
    EnemyTrophy = other->NTrophy();
    EnemyRewardTrophy = other->NRewardTrophy();
    EnemyDeckCardIDList = other->NDeckList();
    EnemyDeckCardLevelList = other->NLevelList();
  }
}

static std::string TitleOf(const BattleRecordInfoData& data) {
  switch (data.BattleZoneType) {
    case BattleZoneType::PVP_Friendly: return Text("Records_PVP_Friendly");
    case BattleZoneType::PVP_Matching: return Text("Records_PVP");
    case BattleZoneType::PVE: return Text("Records_PVE");
    case BattleZoneType::Coop_Friendly: return Text("Records_Coop_Friendly");
    case BattleZoneType::Coop_Matching: return Text("Records_Coop");
    case BattleZoneType::RandomDeckMode: return Text("EventMode_RandomMode_Title_01");
    case BattleZoneType::DeathMatchMode: return Text("EventMode_Deathmatch_Title");
    case BattleZoneType::MirrorMode: return Text("EventMode_MirrorMode_Title_01");
    case BattleZoneType::AIEventMode: {
      const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(data.MazeID);  // here, MazeID is an event level's id
      const auto mode = level ? TBL::EVENTMODEDATA_TABLE::FindById(level->EventData_ID) : nullptr;
      return mode ? Text(mode->TitleText) : "";
    }
    case BattleZoneType::None: break;
  }
  return "";
}

// Returns the age in days and hours. Below one day, returns hours and minutes; below one minute, seconds.
std::string BattleRecordItem::TimeSTR(TimeSpan age) {
  if (age.TotalSeconds() < 60) return engine::Format(Text("Time_Sec"), std::max(age.Seconds(), 0));
  if (age.Days() > 0) return TBL::TimeText({{"Time_Day", age.Days()}, {"Time_Hour", age.Hours()}});
  return TBL::TimeText({{"Time_Hour", age.Hours()}, {"Time_Min", age.Minutes()}});
}

// ---- a row ----

static void ShowLevel(Picture& icon, Label& text, int level) {
  if (const auto row = TBL::NOLLOLEVELDATA_TABLE::FindById(level)) icon.sprite = row->ImagePath;
  text.text = ToText(level);
}

// Shows the avatar. The id 0 stands for the default avatar, and is replaced by the real id of this avatar.
static void ShowAvatarOrDefault(Picture& picture, int& avatar) {
  if (avatar == 0) avatar = TBL::DefaultAvatar;
  ShowAvatar(picture, avatar, AvatarPictureKind::Card);
}

static void ShowDeck(const List<Ref<ItemIcon>>& icons, const List<int>& cards, const List<int>& levels) {
  for (size_t i = 0; i < icons.size(); ++i) {
    icons[i]->SetObjectActive(i < cards.size());
    if (i < cards.size())
      icons[i]->SetRecordCardIcon(
          cards[i], i < levels.size() ? levels[i] : 0, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, false);
  }
}

void BattleRecordItem::SetRecord(Shared<BattleRecordInfoData> data) {
  RecordData = data;
  const BattleZoneType zone = data->BattleZoneType;
  const bool is_maze = IsMaze(zone), is_coop = IsCoop(zone), has_winner = is_maze || IsDuel(zone);
  UserInfo->SetActive(true);
  WinBG->SetActive(has_winner && data->UserWin);
  LossBG->SetActive(has_winner && !data->UserWin);
  CoopBG->SetActive(is_coop);
  CoopBackBG->SetActive(is_coop);
  EnemyCoopBG->SetActive(is_coop);
  EnemyBaseBG->SetActive(!is_coop);
  VS->SetActive(!is_coop);
  EnemyUserInfo->SetActive(!is_maze);
  MazeInfo->SetActive(is_maze);
  BattleTypeText->text = TitleOf(*data);
  BattleResult->text = !has_winner ? "" : data->UserWin ? Text("Records_Win") : Text("Records_Lose");
  if (is_maze) {
    ShowMaze();
  } else {
    ShowOtherPlayer();
  }

  if (PerfectRecordText) PerfectRecordText->text = engine::Format("X{0}", data->PerfectRecordCount);
  Round->text = engine::Format(Text("Records_Round"), data->Round);
  const TimeSpan age = Network().ServerClock() - data->time;
  BattleTime->text = engine::Format(Text("Records_Ago"), TimeSTR(age));
  ShowLevel(*UserLevelIcon, *UserLevel, data->UserLevel);
  UserNicName->text = data->UserName;
  ShowAvatarOrDefault(*UserCharacterImage, data->UserAvatarID);
  UserTrophy->text = ToText(data->UserTrophy);
  UserAddTrophy->text = ToText(data->UserRewardTrophy);
  ShowDeck(UserIconList, data->UserDeckCardIDList, data->UserDeckCardLevelList);
}

void BattleRecordItem::ShowOtherPlayer() {
  BattleRecordInfoData& data = *RecordData;
  ShowAvatarOrDefault(*EnemyCharacterImage, data.EnemyAvatarID);
  MonsterImage->SetObjectActive(false);
  EnemyCharacterImage->SetObjectActive(true);
  ShowLevel(*EnemyLevelIcon, *EnemyUserLevel, data.EnemyLevel);
  EnemyUserNicName->text = data.BattleZoneType == BattleZoneType::AIEventMode
                               ? engine::Format("LV{0} {1}", data.EnemyLevel, data.EnemyName)
                               : data.EnemyName;
  EnemyUserTrophy->text = ToText(data.EnemyTrophy);
  ShowDeck(EnemyIconList, data.EnemyDeckCardIDList, data.EnemyDeckCardLevelList);
}

void BattleRecordItem::ShowMaze() {
  EnemyCharacterImage->SetObjectActive(false);
  const auto maze = TBL::MAZEMAPDATA_TABLE::FindById(RecordData->MazeID);
  const auto theme = maze ? TBL::ThemeOfMaze(maze->MazeID) : nullptr;
  MonsterImage->SetObjectActive(bool(theme));
  if (theme) MonsterImage->sprite = theme->BossImageSmall;
  MazeLevel->text = maze ? engine::Format("LV{0}", maze->Lv) : "";
  MazeName->text = maze ? Text(maze->MazeName) : "";
  MazeDifficulty->SetObjectActive(bool(maze));
  if (maze) {
    MazeDifficulty->sprite = maze->MazeLevelImage;
    MazeDifficulty->SetNativeSize();
  }
  const List<int> monsters = maze ? maze->MazeMobID_End : List<int>();
  for (size_t i = 0; i < EnemyIconList.size(); ++i) {
    EnemyIconList[i]->SetObjectActive(i < monsters.size());
    if (i < monsters.size())
      EnemyIconList[i]->SetMonsterIcon(monsters[i], SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, false);
  }
}

void BattleRecordItem::OnClickReport() { UI().battleRecordUI->OnClickReport(); }

// ---- the page ----

void BattleRecordUI::SetBattleRecord(const List<Shared<BattleRecordInfoData>>& list) {
  for (const auto& window : {ReportPopup, ReportCompletePopup})
    window->SetActive(false);  // it may still be open from the last visit to this page
  NoRecords->SetActive(list.empty());
  while (recordList.size() < list.size()) {
    const Ref<SceneObject> row = PrefabConstData::Make("RecordItem", *content);
    if (!row) return;
    recordList.push_back(row->Get<BattleRecordItem>());
  }
  for (size_t i = 0; i < recordList.size(); ++i) {
    recordList[i]->SetObjectActive(i < list.size());
    if (i < list.size()) recordList[i]->SetRecord(list[i]);
  }
}

void BattleRecordUI::OnClickReport() {
  UI().FadeOutPreviousScreen();
  report1->Set(false);
  report2->Set(false);
  ReportPopup->SetActive(true);
}
void BattleRecordUI::OnClickReportClose() {
  UI().FadeOutPreviousScreen();
  ReportPopup->SetActive(false);
}
// Only shows a confirmation. No report is sent to the server.
void BattleRecordUI::OnClickReportSend() {
  OnClickReportClose();
  ReportComplete();
}
void BattleRecordUI::ReportComplete() { ReportCompletePopup->SetActive(true); }
void BattleRecordUI::OnClickReportCompleteClose() {
  UI().FadeOutPreviousScreen();
  ReportCompletePopup->SetActive(false);
}

// If the report popup or its confirmation is open, closes only this popup. Otherwise, leaves the page.
void BattleRecordUI::OnClickClose(Action<> callback) {
  if (ReportCompletePopup->active()) {
    OnClickReportCompleteClose();
  } else if (ReportPopup->active()) {
    OnClickReportClose();
  } else {
    LeaveForLobby(Transition::BehindPicture, nullptr, callback);
  }
}
