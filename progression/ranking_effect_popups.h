#pragma once
#include "engine/widgets.h"
#include "ui/ui_popup_base.h"

// Announces that the player has moved to another band of the ranking, such as that of the best 50 players. Each band
// has an emblem with one to three stars.
class RankingEffectPopup : public UIPopupBase {
 public:
  Ref<Label> RankingText, NowRankText;
  Ref<Picture> OnRankImage;
  List<Ref<SceneObject>> OnStar;  // three stars, of which those of the band are shown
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

// Announces a lower band. OffRankImage and OffStar show the emblem of the previous band.
class RankingDownEffectPopup : public RankingEffectPopup {
 public:
  Ref<Picture> OffRankImage;
  List<Ref<SceneObject>> OffStar;
  Color DownRankValueColor;

  static Ref<RankingDownEffectPopup> ShowRankingDownEffectPopup(int Ranking, int changeRanking);
};
