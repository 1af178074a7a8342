#include "lobby/friendly_matching_popup.h"

#include <charconv>

#include "core/tween.h"
#include "engine/text_input.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "tables/text_tables.h"
#include "ui/text_fields.h"
#include "ui/window_opener.h"

using NetworkVeltrane::C2S_Matching_Enter, NetworkVeltrane::C2S_Matching_Exit;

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

Ref<FriendlyMatchingPopup> FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType eMatchingZoneType) {
  return OpenWindow<FriendlyMatchingPopup>("FriendlyMatchingPopup", eMatchingZoneType);
}

bool FriendlyMatchingPopup::IsOpen() const { return shown() && !IsClosing(); }

void FriendlyMatchingPopup::ShowMarks(bool check, bool waiting) {
  CheckImage->SetShown(check);
  WatingImage->SetShown(waiting);
}

void FriendlyMatchingPopup::ShowButtons(bool shown) {
  for (const auto& button : {CreateMatchRoomCancelBtn, JoinMatchRoomEnterBtn, JoinMatchRoomCancelBtn})
    button->SetShown(shown);
  for (const auto& button : OtherRoomButtons) button->SetShown(shown);
}

// A view that is shown plays its opening.
void FriendlyMatchingPopup::SetPopup(BattleZoneType eMatchingZoneType) {
  Bg->object().position = Vector3{};
  Bg->sizeDelta = Vector2{};
  for (const auto& view : {MatchSelect, CreateMatchRoom, JoinMatchRoom}) view->SetActive(false);
  MatchSelect->SetActive(true);
  ShowMarks(false, false);
  ShowButtons(true);
  inputField->SetQuietly("");
  CompleteMatch = false;
  MatchingBattleZoneType = eMatchingZoneType;
}

// A view that is not shown has nothing to close, and then nothing changes.
void FriendlyMatchingPopup::Change(TweenScale& from, TweenScale& to, Action<> between, Action<> then) {
  from.Reverse({this, [from = Ref(&from), to = Ref(&to), between, then] {
    from->SetShown(false);
    to->SetShown(true);
    between();
    to->Forward(then);
  }});
}

// ---- a room of one's own ----

void FriendlyMatchingPopup::OnClickCreateMatchRoom() {
  if (MatchingBattleZoneType != BattleZoneType::None && Network().PassGate<C2S_Matching_Enter>())
    NetworkVeltrane::SendBattleMatchingEnter(MatchingBattleZoneType, 0);
}

void FriendlyMatchingPopup::SetCreateMatchRoom(int RoomId) {
  const Action<> fill{this, [this, RoomId] {
    Create_TitleText->text = TBL::Text("Popup_RoomCreate_Title", "도전자 기다리는 중");
    Create_MessageText->text =
        TBL::Text("Popup_RoomCreate_Info", "도전자의 참가를 기다리는 중입니다.\n도전자에게 방 번호를 알려주세요.");
    RoomNumer->text = std::to_string(RoomId);
  }};
  Change(*MatchSelectTween, *CreateMatchRoomTween, fill, {this, [this] { ShowMarks(CompleteMatch, !CompleteMatch); }});
}

void FriendlyMatchingPopup::OnClickCopyRoomNumber() {
  if (!RoomNumer || RoomNumer->text->empty()) return;
  ClipboardExtension::CopyToClipboard(RoomNumer->text);
  Popups().ShowTicker(TBL::Text("Popup_Coop_Friendly_Copy", "방번호 복사 완료"));
}

// ---- the room of another ----

void FriendlyMatchingPopup::OnClickJoinMatchRoom() {
  if (MatchingBattleZoneType == BattleZoneType::None) return;
  const Action<> fill{this, [this] {
    Join_TitleText->text = TBL::Text("Popup_RoomJoin_Title", "친선전 시작하기");
    Join_MessageText->text = TBL::Text("Popup_RoomJoin_Info", "도전할 방 번호를 입력해주세요.");
  }};
  Change(*MatchSelectTween, *JoinMatchRoomTween, fill, {this, [this] { ShowMarks(CompleteMatch, !CompleteMatch); }});
}

void FriendlyMatchingPopup::OnClickJoinEnterMatchRoom() {
  const std::string& typed = inputField->text();
  const char* end = typed.data() + typed.size();
  int number = 0;
  const auto [read, error] = std::from_chars(typed.data(), end, number);
  if (error != std::errc() || read != end || number <= 0) return;
  if (Network().PassGate<C2S_Matching_Enter>())
    NetworkVeltrane::SendBattleMatchingEnter(MatchingBattleZoneType, number);
}

// ---- the end ----

void FriendlyMatchingPopup::SetMatchingComplete() {
  CompleteMatch = true;
  MatchingBattleZoneType = BattleZoneType::None;
  ShowMarks(true, false);
  ShowButtons(false);
}

void FriendlyMatchingPopup::OnClickCancelMatching() {
  if (CreateMatchRoom->active()) {
    if (Network().BattleMatchingID && Network().PassGate<C2S_Matching_Exit>())
      NetworkVeltrane::SendBattleMatchingExit();
    return;
  }
  ShowMarks(false, false);
  Change(*JoinMatchRoomTween, *MatchSelectTween, {this, [this] { inputField->Set(""); }}, nullptr);
}

void FriendlyMatchingPopup::RecvCancelMatching(BattleZoneType type) {
  if (CompleteMatch) return SetPopup(type);  // another server called the player away before the battle
  if (JoinMatchRoom->active()) return;       // he left his room, and types the number of another by now
  if (!CreateMatchRoom->active()) return SetPopup(MatchingBattleZoneType);  // it had not opened yet
  ShowMarks(false, false);
  Change(*CreateMatchRoomTween, *MatchSelectTween, nullptr, nullptr);
}

// From a room the way leads back to the choice, and only from there out.
void FriendlyMatchingPopup::OnClick_Close() {
  if (CompleteMatch) return;
  if (!MatchSelect->active()) return OnClickCancelMatching();
  // A room may have been opened already, though its view has not come yet.
  if (Network().BattleMatchingID && Network().PassGate<C2S_Matching_Exit>()) NetworkVeltrane::SendBattleMatchingExit();
  UIPopupBase::OnClick_Close();
}

void FriendlyMatchingPopup::ActiveFalse() {
  MatchingBattleZoneType = BattleZoneType::None;
  SetAnswers(false);
  const Action<> hide{this, [this] { UIPopupBase::ActiveFalse(); }};
  if (MatchSelect->Shown() && MatchSelectTween->tw)
    MatchSelectTween->Reverse(hide);
  else
    hide();
}
