#pragma once
#include "account/ranking_info_data.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/motion.h"
#include "engine/widgets.h"

enum class RankingType { CurrentSeason, PrevSeason };

// A row of the ranking, which shows one player.
class RankingSlot : public Component {
 public:
  Ref<SceneObject> SlotBG_1, SlotBG_2;  // backgrounds: SlotBG_1 for rows with an even index, SlotBG_2 for an odd index
  Ref<SceneObject> SlotBG_3;            // background of the player's own row
  Ref<Label> rankingNum, RankingChangeCount, UserNickName, TrophyCount;
  Ref<Picture> CharacterImage, CharacterBG, RankingFrame, RankingBG;
  Ref<SceneObject> RankingChangeUP, RankingChangeDOWN, RankingChangeNONE;
  Ref<Button> ProfileBtn;
  Shared<RankingInfoData> curData;

  void SetSlot(Shared<RankingInfoData> data, int list_index);
  void OnClick();

 private:
  void ShowRankDecoration();
  void ShowChange();
};

// The list of the ranking page. Shows the best hundred players of a season. If the user is not among the best hundred
// of the current season, the user's own row follows below a divider. There are only as many row objects as fit into the
// view, and scrolling reuses them.
class RankingScroll : public Component, public engine::DragTarget {
 public:
  List<Ref<RankingSlot>> itemList;  // the row objects; itemList[n % itemList.size()] shows the player curList[n]
  Ref<ScrollView> scrollView;
  Ref<Rectangle> thisRect;  // the content of scrollView
  Ref<SceneObject> RankingSlotPrefab;
  Ref<Rectangle> RankingSlotRect, TopUIRect, DivideUIRect;
  int MyRankIndex = -1;  // the player's index in the list of the current season; -1 if the player is not in it
  RankingType RankingUIType{};
  Ref<Button> PrevSeasonBtn;
  Ref<Picture> SeasonImage;
  Ref<Label> SeasonText, SeasonName, SeasonTime;
  Ref<SceneObject> NoneRanking;
  List<Shared<RankingInfoData>> curList;  // all players of the shown ranking

  void SetRankingList(RankingType type);
  void OnClickMyRank();
  void OnClickTopRank();
  void SelectMove(int index);  // scrolls to the player with this index in curList

  void OnCreated() override;
  void OnBeginDrag(const engine::PointerEvent&) override { StopMoving(); }

 private:
  float ViewHeight() const { return scrollView->object().rectangle()->rect().height; }
  float RowHeight() const { return RankingSlotRect->rect().height; }
  float HeaderHeight() const { return RankingUIType == RankingType::CurrentSeason ? TopUIRect->rect().height : 0; }
  float RowTop(size_t index) const;  // distance from the top of the list to this row
  void ShowSeason();
  void AdjustRowCount();
  void ShowRows();
  void StopMoving();

  Ref<Motion> jump_motion_;
};
