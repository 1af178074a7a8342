#pragma once
#include "account/mastery_info_data.h"
#include "ui/page_ui.h"

class ItemIcon;
namespace TBL {
struct MASTERYDATA;
}

// A button that selects a preset of masteries. Masteries strengthen the player in battles. Each preset contains a level
// for each mastery, and only the selected preset has an effect.
class MasteryDeckToggle : public Component {
 public:
  Ref<SceneObject> ToggleOnObject, LockObject;

  void SetToggleOn(bool on) { ToggleOnObject->SetActive(on); }
  void SetLock(bool locked) { LockObject->SetActive(locked); }
};

// Shows a mastery, with its level in the active preset.
class MasteryIcon : public Component {
 public:
  int MasteryID = 0;
  Shared<const TBL::MASTERYDATA> data;
  Shared<MasteryInfoData> masteryInfoData;
  Ref<SceneObject> OFF_Obj;  // shown until the mastery is learned
  Ref<SceneObject> ON_Obj;   // shown after the mastery was learned
  Ref<Picture> OFF_BG, ON_BG;
  Ref<Button> MasterIconBtn;
  Ref<Label> MasteryLevel, MasteryName;
  Ref<SceneObject> ActiveEffect;

  void SetIcon(Shared<MasteryInfoData> info);
  void OnClickIcon();

  void OnCreated() override;
  void OnShown() override;

 private:
  void PlayLevelUpEffect() const;
};

// The page on which the player selects a preset and raises the levels of masteries.
class Mastery : public PageUI {
 public:
  List<Ref<MasteryIcon>> MasteryIconList;
  List<Ref<ItemIcon>> DeckListIcon;  // the cards that the player uses in battles
  List<Ref<SceneObject>> DeckToggleList;
  Ref<Label> MasteryPoint, Level, Exp, MasteryDeckNmaeText;
  Ref<Picture> ExpGauge;
  Ref<Button> ResetBtn, CloseBtn;

  void Refresh();   // shows all except the deck
  void ShowDeck();  // shows the cards of the current deck
  void RefreshMasteryDeckName();
  void OnClickMasteryIndex(int index);
  void OnClickMasteryDeckNameChange();
  void OnClickLockMasterDeck();
  void OnClickReset();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;

  void OnStart() override;
  void OnShown() override;

 private:
  void ShowLevel();
  void ShowPresets();
};
