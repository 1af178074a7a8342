#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class LobbyCardPackSpine;
struct CardPackInfo;

namespace TBL {
struct CARDPACKDATA;
}

// A slot for a card pack that the player has won. A pack must be unlocked before the player can open it. This takes
// hours, and only one pack is unlocked at a time.
class LobbyCardPackSlot : public Component {
 public:
  enum class CaraPackState {
    None,          // the slot is empty
    NeedOpen,      // the player hasn't chosen to unlock the pack yet
    WaitTime,      // the pack is being unlocked
    CompleteOpen,  // the pack is unlocked
    Reserve        // the pack will be unlocked after the pack that is being unlocked now
  };

  Shared<CardPackInfo> info;
  Ref<Label> OpenTime, ReserveOpenTime, WatiTime, NeedGoodsCount, ClassText;
  // Each of these objects is shown in one state: ReserveOn in the state Reserve, WaitTimeOBJ in the state WaitTime, and
  // the others in the states with the same names.
  Ref<SceneObject> NeedOpen, CompleteOpen, ReserveOn, WaitTimeOBJ;
  Ref<Label> PopUpNeedGoodsCount, PopUpWatiTime;  // labels in CardPackPopup that this slot updates; may be null
  Shared<const TBL::CARDPACKDATA> cardPackData;
  CaraPackState CurState{};
  Ref<SceneObject> LobbyCardPackSpineObject;
  Ref<LobbyCardPackSpine> LobbyCardPackSpineComponent;
  bool NeedUpdateCardPackSlot = false;  // whether OnFrame must update the slot

  void SetCardPack();  // must be called when `info` has changed
  void UpdateCardPackSlot();
  bool AnimateNewPack();  // makes a new pack jump; returns false if the pack isn't new
  Routine Timer();
  void OnClick();

  TimeSpan Remaining() const;
  int UnpackingTime() const;  // seconds that the unlocking takes; 0 if CARDPACKDATA lacks the pack

  // The price in jewels for opening a pack at once. `seconds_left` is the time until the pack would be unlocked anyway.
  static int OpenNowPrice(double seconds_left);
  static void ScheduleNotification();

  void OnShown() override { NeedUpdateCardPackSlot = true; }
  void OnFrame() override;

 private:
  CaraPackState StateOfPack() const;

  Ref<RunningRoutine> timer_;
};
