#include "lobby/friendly_matching_popup.h"

#include "core/tween.h"
#include "engine/parse_number.h"
#include "engine/text_input.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "tables/text_tables.h"
#include "ui/text_fields.h"
#include "ui/window_opener.h"

COMPONENT(FriendlyMatchingPopup, UIPopupBase) {
  FIELDS(CheckImage, WatingImage, RoomNumer, inputField, Bg, MatchSelect, CreateMatchRoom, JoinMatchRoom)
  FIELDS(Create_TitleText, Create_MessageText, Join_TitleText, Join_MessageText)
  FIELDS(MatchSelectTween, CreateMatchRoomTween, JoinMatchRoomTween)
  FIELDS(CreateMatchRoomCancelBtn, JoinMatchRoomEnterBtn, JoinMatchRoomCancelBtn, OtherRoomButtons)
  OPTIONAL(Title, Msg, BtnText)
  CALLS(OnClickCreateMatchRoom, OnClickJoinMatchRoom, OnClickJoinEnterMatchRoom, OnClickCancelMatching)
  CALLS(OnClickCopyRoomNumber)
}

void FriendlyMatchingPopup::OnCreated() {
  UIPopupBase::OnCreated();
  inputField->validator = [](const std::string&, size_t, char32_t typed) {
    return typed >= '0' && typed <= '9' ? typed : 0;
  };
}

Ref<FriendlyMatchingPopup> FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType matching_zone_type) {
  return OpenWindow<FriendlyMatchingPopup>("FriendlyMatchingPopup", matching_zone_type);
}

bool FriendlyMatchingPopup::IsOpen() const { return shown() && !IsClosing(); }

void FriendlyMatchingPopup::ShowMarks(bool is_matched, bool is_waiting) {
  CheckImage->SetObjectActive(is_matched);
  WatingImage->SetObjectActive(is_waiting);
}

void FriendlyMatchingPopup::ShowButtons(bool is_shown) {
  for (const auto& button : {CreateMatchRoomCancelBtn, JoinMatchRoomEnterBtn, JoinMatchRoomCancelBtn})
    button->SetObjectActive(is_shown);
  for (const auto& button : OtherRoomButtons) button->SetObjectActive(is_shown);
}

void FriendlyMatchingPopup::SetPopup(BattleZoneType matching_zone_type) {
  Bg->object().position = Vector3{};
  Bg->sizeDelta = Vector2{};
  // Hides MatchSelect first: if it were already shown, its opening animation would not play.
  for (const auto& view : {MatchSelect, CreateMatchRoom, JoinMatchRoom}) view->SetActive(false);
  MatchSelect->SetActive(true);
  ShowMarks(/*is_matched=*/false, /*is_waiting=*/false);
  ShowButtons(true);
  inputField->SetQuietly("");
  CompleteMatch = false;
  MatchingBattleZoneType = matching_zone_type;
}

// Closes the view `from` and then opens the view `to`, both with an animation. Calls `on_switched` when `to` appears,
// and `on_opened` when its animation has ended. If `from` is hidden, Reverse does nothing, and `to` doesn't open.
void FriendlyMatchingPopup::SwitchView(TweenScale& from, TweenScale& to, Action<> on_switched, Action<> on_opened) {
  from.Reverse({this, [from = Ref(&from), to = Ref(&to), on_switched, on_opened] {
    from->SetObjectActive(false);
    to->SetObjectActive(true);
    on_switched();
    to->Forward(on_opened);
  }});
}

// ---- creating a room ----

void FriendlyMatchingPopup::OnClickCreateMatchRoom() {
  if (MatchingBattleZoneType != BattleZoneType::None)
    NetworkVeltrane::SendBattleMatchingEnter(MatchingBattleZoneType, 0);
}

void FriendlyMatchingPopup::SetCreateMatchRoom(int room_id) {
  const Action<> set_texts{this, [this, room_id] {
    Create_TitleText->text = TBL::Text("Popup_RoomCreate_Title");
    Create_MessageText->text = TBL::Text("Popup_RoomCreate_Info");
    RoomNumer->text = std::to_string(room_id);
  }};
  SwitchView(*MatchSelectTween, *CreateMatchRoomTween, set_texts,
      {this, [this] { ShowMarks(CompleteMatch, !CompleteMatch); }});
}

void FriendlyMatchingPopup::OnClickCopyRoomNumber() {
  if (!RoomNumer || RoomNumer->text->empty()) return;
  ClipboardExtension::CopyToClipboard(RoomNumer->text);
  Popups().ShowTicker(TBL::Text("Popup_Coop_Friendly_Copy"));
}

// ---- joining a room ----

void FriendlyMatchingPopup::OnClickJoinMatchRoom() {
  if (MatchingBattleZoneType == BattleZoneType::None) return;
  const Action<> set_texts{this, [this] {
    Join_TitleText->text = TBL::Text("Popup_RoomJoin_Title");
    Join_MessageText->text = TBL::Text("Popup_RoomJoin_Info");
  }};
  SwitchView(
      *MatchSelectTween, *JoinMatchRoomTween, set_texts, {this, [this] { ShowMarks(CompleteMatch, !CompleteMatch); }});
}

void FriendlyMatchingPopup::OnClickJoinEnterMatchRoom() {
  const int number = engine::ParseNumber<int>(inputField->text()).value_or(0);
  if (number > 0) NetworkVeltrane::SendBattleMatchingEnter(MatchingBattleZoneType, number);
}

// ---- the end of the matchmaking ----

void FriendlyMatchingPopup::SetMatchingComplete() {
  CompleteMatch = true;
  MatchingBattleZoneType = BattleZoneType::None;
  ShowMarks(/*is_matched=*/true, /*is_waiting=*/false);
  ShowButtons(false);
}

void FriendlyMatchingPopup::OnClickCancelMatching() {
  if (CreateMatchRoom->active()) {
    if (Network().BattleMatchingID) NetworkVeltrane::SendBattleMatchingExit();
    return;
  }
  ShowMarks(/*is_matched=*/false, /*is_waiting=*/false);
  SwitchView(*JoinMatchRoomTween, *MatchSelectTween, {this, [this] { inputField->Set(""); }}, nullptr);
}

void FriendlyMatchingPopup::RecvCancelMatching(BattleZoneType type) {
  if (CompleteMatch) {
    // The server had already matched two players, but their battle can't begin, since the client had to move to another
    // server. So the popup shows its first view again.
    SetPopup(type);
    return;
  }
  if (JoinMatchRoom->active()) return;  // the player has left the cancelled room already, and is joining another room
  if (!CreateMatchRoom->active()) {     // the room was cancelled before the popup could show it
    SetPopup(MatchingBattleZoneType);
    return;
  }
  ShowMarks(/*is_matched=*/false, /*is_waiting=*/false);
  SwitchView(*CreateMatchRoomTween, *MatchSelectTween, nullptr, nullptr);
}

// Closes the popup if it shows MatchSelect. If it shows one of the other two views, returns to MatchSelect. Does
// nothing after the server has matched the two players.
void FriendlyMatchingPopup::OnClick_Close() {
  if (CompleteMatch) return;
  if (!MatchSelect->active()) {
    OnClickCancelMatching();
    return;
  }
  // The server may have created a room already, even if the popup doesn't show it yet.
  if (Network().BattleMatchingID) NetworkVeltrane::SendBattleMatchingExit();
  UIPopupBase::OnClick_Close();
}

void FriendlyMatchingPopup::ActiveFalse() {
  MatchingBattleZoneType = BattleZoneType::None;
  BeginClosing();
  const Action<> hide{this, [this] { UIPopupBase::ActiveFalse(); }};
  if (MatchSelect->Shown() && MatchSelectTween->tw)
    MatchSelectTween->Reverse(hide);
  else
    hide();
}
