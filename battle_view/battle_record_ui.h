#pragma once
#include "core/date_time.h"
#include "engine/widgets.h"
#include "protocol/enums.h"
#include "ui/page_ui.h"

class ItemIcon;
namespace NetworkVeltrane {
struct BattleRecordInfo;
}

// A past battle, as the server has recorded it.
struct BattleRecordInfoData {
  DateTime time;
  ::BattleZoneType BattleZoneType{};
  int Round = 0;
  bool UserWin = false;
  int MazeID = 0;              // mazes: id in MAZEMAPDATA; AIEventMode: id in EVENTMODEAIDATA; other battles: 0
  int PerfectRecordCount = 0;  // number of rounds that the player won with all five units alive
  std::string UserName;
  int UserLevel = 0, UserTrophy = 0, UserRewardTrophy = 0, UserAvatarID = 0;
  std::string EnemyName;
  int EnemyLevel = 0, EnemyTrophy = 0, EnemyRewardTrophy = 0, EnemyAvatarID = 0;
  List<int> UserDeckCardIDList, UserDeckCardLevelList, EnemyDeckCardIDList, EnemyDeckCardLevelList;

  void SetRecordInfo(const NetworkVeltrane::BattleRecordInfo& record);
};

// The row of one battle in BattleRecordUI.
class BattleRecordItem : public Component {
 public:
  Ref<SceneObject> UserInfo, EnemyUserInfo, MazeInfo, VS;
  Ref<SceneObject> WinBG, LossBG, CoopBG, CoopBackBG, EnemyBaseBG, EnemyCoopBG;
  Ref<Picture> UserCharacterImage, EnemyCharacterImage, MonsterImage, UserLevelIcon, EnemyLevelIcon, MazeDifficulty;
  Ref<Label> BattleTypeText, Round, BattleResult, BattleTime, PerfectRecordText;
  Ref<Label> UserLevel, UserNicName, UserTrophy, UserAddTrophy;
  Ref<Label> EnemyUserLevel, EnemyUserNicName, EnemyUserTrophy;
  Ref<Label> MazeName, MazeLevel;
  List<Ref<ItemIcon>> UserIconList, EnemyIconList;
  Shared<BattleRecordInfoData> RecordData;

  void SetRecord(Shared<BattleRecordInfoData> data);
  void OnClickReport();
  static std::string TimeSTR(TimeSpan age);  // such as "3 hours 20 minutes"

 private:
  void ShowMaze();
  void ShowOtherPlayer();
};

// The page with the player's last battles, the newest first.
class BattleRecordUI : public PageUI {
 public:
  Ref<SceneObject> content;
  List<Ref<BattleRecordItem>> recordList;
  Ref<SceneObject> NoRecords, ReportPopup, ReportCompletePopup;
  Ref<engine::Toggle> report1, report2;  // the reasons that the player can choose in ReportPopup

  void SetBattleRecord(const List<Shared<BattleRecordInfoData>>& list);
  void OnClickReport();
  void OnClickReportClose();
  void OnClickReportSend();
  void ReportComplete();
  void OnClickReportCompleteClose();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;
};
