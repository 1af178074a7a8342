#include "lobby/deck_name_change_popup.h"

#include "account/user_info_manager.h"
#include "engine/unicode.h"
#include "lobby/collection_packets.h"
#include "lobby/lobby_deck_info.h"
#include "progression/mastery.h"
#include "tables/text_tables.h"
#include "ui/text_fields.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(DeckNameChangePopup, UIPopupBase) {
  FIELDS(NewDeckNameInputField, MessageText)
  CALLS(OnClickDeckNameChange)
}
COMPONENT(DeckSettingInfo, Component) {}

Ref<DeckNameChangePopup> DeckNameChangePopup::ShowDeckNameChangePopup(DeckType type) {
  return OpenWindow<DeckNameChangePopup>("DeckNameChangePopup", type);
}

void DeckNameChangePopup::SetPopup(DeckType type) {
  if (type == DeckType::None) return;
  ChangeDeckType = type;
  PrevDeckName = type == DeckType::Mastery ? User().GetCurUserMasteryDeckName() : User().GetCurDeckName();
  NewDeckNameInputField->Set(PrevDeckName);
  MessageText->text = "";
}

// Cuts the name to the allowed number of bytes, without splitting a UTF-8 character.
static std::string Shortened(const std::string& name) {
  // Names with Korean or other letters that have no capitals can have 30 bytes, which is enough for 10 Korean letters.
  // All other names can have 20 bytes.
  const size_t max_bytes = UIManager::IsContainGlobalizationText(name) ? 30 : 20;
  size_t end = std::min(name.size(), max_bytes);
  while (end < name.size() && end > 0 && (static_cast<unsigned char>(name[end]) & 0xC0) == 0x80) --end;
  return name.substr(0, end);
}

void DeckNameChangePopup::OnClickDeckNameChange() {
  const std::string name = Shortened(NewDeckNameInputField->text());
  const auto looks_empty = [](char32_t letter) { return engine::IsBlank(letter) || engine::IsInvisible(letter); };
  if (std::ranges::all_of(engine::ToUtf32(name), looks_empty)) {
    ShowMessage(TBL::Text("Popup_PresetName_Info_2"));
    return;
  }
  if (engine::ToLower(name) == engine::ToLower(PrevDeckName)) {
    ShowMessage(TBL::Text("Popup_PresetName_Duplication"));
    return;
  }
  if (ChangeDeckType == DeckType::Mastery) {
    User().AddUserMasteryDeckNameInfo(User().CurMasteryIndex, name);
    if (UI().MasteryUI) UI().MasteryUI->RefreshMasteryDeckName();
    NetworkVeltrane::SendUserMasteryDeckNameChange(User().CurMasteryIndex, name);
  } else {
    User().AddUserDeckNameInfo(User().CurDeckCardIndex, name);
    if (UI().lobbyDeckInfo) UI().lobbyDeckInfo->RefreshCardDeckName();
    NetworkVeltrane::SendUserCardDeckNameChange(User().CurDeckCardIndex, name);
  }
  OnClick_Close();
}

void DeckNameChangePopup::ShowMessage(const std::string& message) { TemporaryMessage::Show(*MessageText, message); }

void DeckNameChangePopup::OnClick_Close() {
  UI().DeckNameChangePopup = nullptr;
  UIPopupBase::OnClick_Close();
}
