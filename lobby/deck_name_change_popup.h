#pragma once
#include "engine/widgets.h"
#include "ui/ui_popup_base.h"

enum class DeckType { None, Card, Mastery };

// Renames the current deck or the current preset of masteries.
class DeckNameChangePopup : public UIPopupBase {
 public:
  Ref<TextInput> NewDeckNameInputField;
  Ref<Label> MessageText;
  DeckType ChangeDeckType{};
  std::string PrevDeckName;

  static Ref<DeckNameChangePopup> ShowDeckNameChangePopup(DeckType type);
  void SetPopup(DeckType type);
  void OnClickDeckNameChange();
  void ShowMessage(const std::string& message);
  void OnClick_Close() override;
};

// Does nothing. Not used at present: no JSON template contains this component.
class DeckSettingInfo : public Component {};
