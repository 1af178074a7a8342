#pragma once
#include <deque>

#include "battle_view/battle_result_info.h"
#include "ui/ui_popup_base.h"

class ItemIcon;
class QuestCompleteInfo;
class TweenPosition;

// Shown at the end of every battle: the winner, the rewards, and the way back to the lobby.
class BattleResultPopup : public UIPopupBase {
 public:
  Ref<Picture> BackGround;
  Ref<SceneObject> QuestInfo;
  List<Ref<ItemIcon>> IconList;  // one icon for each reward; unused icons are hidden

  Ref<SceneObject> Maze;
  Ref<Label> MazeName, UseCardCount, PlayTime;
  Ref<SceneObject> MazeWin, MazeLose, BossClear;
  Ref<Picture> BossImage;
  Ref<Label> PVE_PerfectCountText;

  Ref<SceneObject> PVP;
  Ref<Picture> MyWin, MyLose, EnemyWin, EnemyLose, MyAvatar, EnemyAvatar;
  Ref<Label> MyNicName, MyGuildName, EnemyNicName, EnemyGuildName;
  Ref<ItemIcon> TrophyIcon;
  Ref<Picture> MyGiveup, EnemyGiveup;
  Ref<Label> PVP_PerfectCountText;
  Ref<TweenPosition> PVP_MyInfoImageTween, PVP_EnemyInfoImageTween;
  Ref<SceneObject> PVP_FlashEffectTransform;

  Ref<SceneObject> COOP;
  Ref<Picture> COOP_MyAvatar, COOP_PartnerAvatar;
  Ref<Label> COOP_MyNicName, COOP_PartnerNicName, COOP_MyGuildName, COOP_PartnerGuildName, COOP_RoundText;
  Ref<SceneObject> COOP_Clear, COOP_LastRound;
  Ref<Label> COOP_PerfectCountText;

  int PVE_Win_SoundID = 0, PVP_Win_SoundID = 0, COOP_Win_SoundID = 0, Lose_SoundID = 0;
  std::string PVP_WinEffectPrefabName;
  int IconIndex = 0;                            // index of the next free icon in IconList
  std::deque<QuestInfoData> CompleteQuestInfo;  // still to be shown: quests with new progress, completed or not
  Ref<SceneObject> CurrentShowQuestInfo;
  Ref<QuestCompleteInfo> CurrentQuestCompleteInfo;

  static Ref<BattleResultPopup> ShowBattleResultPopup(const BattleMazeResultInfo& info, Ref<SceneObject> parent);
  static Ref<BattleResultPopup> ShowBattleResultPopup(const BattlePVPResultInfo& info, Ref<SceneObject> parent);

  void SetPopup(const BattlePVPResultInfo& info);
  void SetPopup(const BattleMazeResultInfo& info);
  static bool IsShowBattleZoneResult(int item_id);
  static int GetItemIconType(int item_id);
  void ShowQuestCompleteInfo();
  void OnClickClose();            // leaves the battle, but keeps the popup open until the lobby appears
  void OnClick_Close() override;  // leaves the battle and closes the popup
  void OnEscape() override { OnClickClose(); }

  void OnFixedStep() override;

 private:
  void Reset(const std::map<int, QuestInfoData>& quests);
  void SetMaze(const BattleMazeResultInfo& info);
  void SetCoop(const BattleMazeResultInfo& info);
  void ShowWinner(bool player_won);
  void AddReward(const UserItemInfo& item, bool is_event_reward, bool is_duel);
  void ShowTrophies(const UserItemInfo& item);
  void PlaceButton();
};
