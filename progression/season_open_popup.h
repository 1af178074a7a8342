#pragma once
#include "core/date_time.h"
#include "ui/page_ui.h"

// The server's notice of a new season.
struct SeasonOpenData {
  bool join = false;  // the player took part in the season that ended
  int PrevClassID = 0, PrevTrophy = 0, NowClassID = 0, NowTroph = 0, SeasonID = 0;
  DateTime time;  // end of the new season
};

// Shows the emblem and the stars of a class. A class is a rank that depends on the player's trophies.
class ClassIcon : public Component {
 public:
  Ref<Picture> IconImage;
  List<Ref<SceneObject>> starObj;  // starObj[n] is a picture of n + 1 stars; one of these pictures is shown

  void SetClassIcon(const std::string& image_path, int star_count);
  void OnClick() {}
};

// Announces a new season. Players who took part in the previous season see SeasonInfo with their old and new class. All
// other players see NonSeasonInfo, which contains a short welcome.
class SeasonOpenPopup : public PageUI {
 public:
  Ref<SceneObject> NonSeasonInfo, SeasonInfo;
  Ref<ClassIcon> PrevSeason, NowSeason;
  Ref<Label> PrevSeasonClassName, PrevSeasonTrophy, NowSeasonClassName, NowSeasonTrophy;
  Ref<Picture> SeasonImage;
  Ref<Label> SeasonText;  // the season's title
  Ref<Label> SeasonName;  // the season's number, such as "시즌 2"

  void SetSeasonOpenPopup(bool took_part, int previous_class_id, int previous_trophy, int current_class_id,
      int current_trophy, int season_id);

  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;
};
