#pragma once
#include "engine/widgets.h"
#include "ui/ui_popup_base.h"

// Announces that the player's rank is now in another range, such as the ranks 11 to 50. Each range has an emblem with
// one to three stars.
class RankingEffectPopup : public UIPopupBase {
 public:
  Ref<Label> RankingText, NowRankText;
  Ref<Picture> OnRankImage;
  List<Ref<SceneObject>> OnStar;  // three stars, of which the emblem shows one, two or all
  Color NowRankColor;

  void Close() { OnClick_Close(); }

 protected:
  void SetPopup(int ranking, int change, const Color& change_color);
};

class RankingUpEffectPopup : public RankingEffectPopup {
 public:
  Color UPRankValueColor;

  static Ref<RankingUpEffectPopup> ShowRankingUpEffectPopup(int ranking, int change_ranking);
};

class RankingDownEffectPopup : public RankingEffectPopup {
 public:
  Ref<Picture> OffRankImage;       // the emblem of the previous range
  List<Ref<SceneObject>> OffStar;  // the stars of the previous range's emblem
  Color DownRankValueColor;

  static Ref<RankingDownEffectPopup> ShowRankingDownEffectPopup(int ranking, int change_ranking);
};
