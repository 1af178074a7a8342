#pragma once
#include "engine/widgets.h"
#include "ui/ui_popup_base.h"

// The player has come into another band of the ranking.
class RankingEffectPopup : public UIPopupBase {
 public:
  Ref<Label> RankingText, NowRankText;
  Ref<Picture> OnRankImage;
  List<Ref<SceneObject>> OnStar;  // three
  Color NowRankColor;

  void Close() { OnClick_Close(); }

 protected:
  void SetPopup(int Ranking, int change, const Color& change_color);
};

class RankingUpEffectPopup : public RankingEffectPopup {
 public:
  Color UPRankValueColor;

  static Ref<RankingUpEffectPopup> ShowRankingUpEffectPopup(int Ranking, int changeRanking);
};

// A lower one; the band that was lost is shown, too.
class RankingDownEffectPopup : public RankingEffectPopup {
 public:
  Ref<Picture> OffRankImage;
  List<Ref<SceneObject>> OffStar;
  Color DownRankValueColor;

  static Ref<RankingDownEffectPopup> ShowRankingDownEffectPopup(int Ranking, int changeRanking);
};
