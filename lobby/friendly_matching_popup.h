#pragma once
#include "protocol/enums.h"
#include "ui/ui_popup_base.h"

class TweenScale;
namespace engine {
class TextInput;
}

// The popup in which two friends arrange a battle: one of them creates a room, and the other joins it by typing the
// number of the room.
class FriendlyMatchingPopup : public UIPopupBase {
 public:
  Ref<Picture> CheckImage, WatingImage;
  Ref<Label> RoomNumer;
  Ref<engine::TextInput> inputField;
  Ref<Rectangle> Bg;
  // The popup shows one of these views at a time. In MatchSelect, the player chooses between creating and joining a
  // room. CreateMatchRoom shows the number of the new room. In JoinMatchRoom, the player types the number of a friend's
  // room.
  Ref<SceneObject> MatchSelect, CreateMatchRoom, JoinMatchRoom;
  Ref<Label> Create_TitleText, Create_MessageText;
  Ref<Label> Join_TitleText, Join_MessageText;
  Ref<TweenScale> MatchSelectTween, CreateMatchRoomTween, JoinMatchRoomTween;
  Ref<Label> Title, Msg, BtnText;
  // The buttons in CreateMatchRoom and JoinMatchRoom. They are hidden when the server has matched the players.
  Ref<Button> CreateMatchRoomCancelBtn, JoinMatchRoomEnterBtn, JoinMatchRoomCancelBtn;
  List<Ref<Button>> OtherRoomButtons;  // all other buttons in these two views
  bool CompleteMatch = false;          // the server has matched the players, who can't close the popup any more
  BattleZoneType MatchingBattleZoneType{};

  static Ref<FriendlyMatchingPopup> ShowFriendlyMatchingPopup(BattleZoneType matching_zone_type);
  void SetPopup(BattleZoneType matching_zone_type);

  void OnClickCreateMatchRoom();
  void OnClickJoinMatchRoom();
  void OnClickJoinEnterMatchRoom();
  void OnClickCancelMatching();
  void OnClickCopyRoomNumber();
  void OnClick_Close() override;
  void ActiveFalse() override;

  void OnCreated() override;

  bool IsOpen() const;  // shown, and not closing
  void SetCreateMatchRoom(int room_id);
  void SetMatchingComplete();
  void RecvCancelMatching(BattleZoneType type);

 private:
  void ShowMarks(bool is_matched, bool is_waiting);
  void ShowButtons(bool is_shown);
  void SwitchView(TweenScale& from, TweenScale& to, Action<> on_switched, Action<> on_opened);
};
