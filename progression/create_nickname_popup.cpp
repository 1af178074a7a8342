#include "progression/create_nickname_popup.h"

#include <algorithm>

#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "core/coroutine_ex.h"
#include "engine/format.h"
#include "engine/input.h"
#include "engine/unicode.h"
#include "lobby/forbidden_word_manager.h"
#include "lobby/profile_packets.h"
#include "net/network_manager.h"
#include "protocol/profile_generated.h"
#include "ui/common_popup.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(CreateNicknamePopup, UIPopupBase) {
  FIELDS(input, dec, btn, obj)
  CALLS(InputText, OnClickCreateNickname)
}

static constexpr float WelcomeSpeed = 15;   // letters per second
static constexpr float AnswerTimeout = 15;  // seconds; without an answer by then, the player can send a name again

Ref<CreateNicknamePopup> CreateNicknamePopup::ShowCreateNicknamePopup() {
  return OpenWindow<CreateNicknamePopup>("CreateNicknamePopup");
}

void CreateNicknamePopup::SetPopup() {
  obj->SetActive(true);
  EnableButtonEventProcess = false;  // Escape does not close the popup
}

void CreateNicknamePopup::OnStart() {
  dec->text = "";
  StartRoutine(TouchCheckTweener(&Motion::TypeText(*dec, TBL::Text("Tutorial_Info0000"), WelcomeSpeed)));
  Network().AllRequestsEnded.Add({this, [this] { SendPacket = false; }});
}

Routine CreateNicknamePopup::TouchCheckTweener(Ref<Motion> tweener) {
  while (tweener) {
    co_await NextFrame{};
    if (tweener && engine::Input::PressedThisFrame()) tweener->Complete();
  }
}

bool CreateNicknamePopup::CheckingSpecialText(const std::string& text) {
  return ForbiddenWordManager::CheckingSpecialText(text);
}

// Returns whether the name has an allowed length, and no blanks or forbidden characters. An ASCII letter adds 1 to the
// length, a Korean syllable 2, and an emoji 4.
bool CreateNicknamePopup::CheckNickNameLength(const std::string& text) {
  constexpr size_t MinLength = 4, MaxLength = 16;
  const std::u16string units = engine::ToUtf16(text);
  if (CheckingSpecialText(text) || std::ranges::any_of(units, engine::IsBlank)) return false;
  const size_t length =
      units.size() + static_cast<size_t>(std::ranges::count_if(units, [](char16_t unit) { return unit >= 0x80; }));
  return length >= MinLength && length <= MaxLength;
}

void CreateNicknamePopup::OnClickCreateNickname() {
  const std::string& name = input->text();
  if (name.empty() || SendPacket) return;
  if (!ForbiddenWordManager::Instance().IsUse_NickName(name)) {
    SystemPopup::ShowPopup(engine::Format(TBL::Text("Nickname_Forbidden"), name));
    return;
  }
  CommonPopup::ShowCommonPopup("", engine::Format(TBL::Text("Nickname_Confirm"), name), TBL::Text("Button_Ok"),
      TBL::Text("Button_Close"), {this, [this] { CreateSendNickName(); }}, nullptr);
}

void CreateNicknamePopup::CreateSendNickName() {
  if (input->text().empty() || SendPacket || !NetworkVeltrane::SendChangeNickname(input->text())) return;
  SendPacket = true;
  if (answer_timeout_) answer_timeout_->Stop();
  answer_timeout_ = CoroutineEx::StartWaitThenCallback(*this, AnswerTimeout, {this, [this] {
    SendPacket = false;
    Network().EndRequest<NetworkVeltrane::C2S_User_Nickname_Change>();
  }});
}

void CreateNicknamePopup::CreateCompleteNickName() {
  User().SetTutorialStep(TutorialID::CreateNicName);
  UI().IsTutorial = true;
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Battle, "MazeMap_01");
}

void CreateNicknamePopup::CreateFail() {
  SystemPopup::ShowPopup(TBL::Text("Nickname_Failed"), {this, [this] { SendPacket = false; }});
}
