#pragma once
#include "engine/motion.h"
#include "engine/widgets.h"
#include "ui/popup_manager.h"

// Base of every popup. Handles the default buttons, and the animations and callbacks for opening and closing.
class UIPopupBase : public Component {
 public:
  struct UIPopupBase_Buttons {
    Ref<Button> CloseButton;
    Ref<Button> OkButton;
    Ref<Button> CancelButton;
    Ref<UIPopupBase> ParentPopup;
  };
  using PopupButtonClick = PopupManager::PopupButtonClick;

  Curve curve;  // easing of the opening and closing animation; a curve without keys means no animation
  POPUP_TYPE PopupType = POPUP_TYPE::Normal;
  Event<POPUP_BUTTON_CLICK_TYPE> OnCallback_Click;
  Action<> OnDelegate_ClosePopup;  // runs once, after the closing animation and just before the popup is hidden
  Ref<Motion> tw;                  // the opening animation; closing plays it backwards
  bool RemoveAction = true;        // if false, closing doesn't play `tw`
  UIPopupBase_Buttons CallbackButtons;
  bool EnableButtonEventProcess = true;  // if false, the default buttons and the Escape key do nothing

  // Opens a popup from the template at `path`. `is_show` only matters for the type System: if it is false, the popup
  // stays hidden.
  template <class T>
  static Ref<T> ShowPopup(
      const std::string& path, POPUP_TYPE type, PopupButtonClick callback = nullptr, bool is_show = true) {
    return type == POPUP_TYPE::System ? Popups().ShowMsgPopup<T>(path, type, std::move(callback), is_show)
                                      : Popups().ShowPopup<T>(path, type, std::move(callback), true);
  }
  template <class T>
  static Ref<T> ShowPopup(
      Ref<SceneObject> popup, POPUP_TYPE type, PopupButtonClick callback = nullptr, bool is_show = true) {
    return Popups().ShowPopup<T>(popup, type, std::move(callback), is_show);
  }
  template <class T>
  static Ref<T> GetPopup(const std::string& path) {
    return Popups().GetPopup<T>(path);
  }

  virtual void ActiveFalse();  // closes the popup, with its animation if it has one
  virtual void OnClick_Button(POPUP_BUTTON_CLICK_TYPE click_type);
  virtual void OnClick_Close() { OnClick_Button(POPUP_BUTTON_CLICK_TYPE::Close); }
  virtual void OnClick_OK() { OnClick_Button(POPUP_BUTTON_CLICK_TYPE::Ok); }
  virtual void OnClick_Cancel() { OnClick_Button(POPUP_BUTTON_CLICK_TYPE::Cancel); }
  virtual void OnEscape() { OnClick_Close(); }

  void BeginClosing();  // marks the popup as closing, and makes it ignore touches
  void EndClosing();    // makes the popup opaque and touchable, so that it can be shown again
  bool IsClosing() const;
  void SetCanvas(Canvas& canvas);
  void FitScreen();  // makes the popup fill its canvas
  bool PushPopup();
  void RemoveSelf();
  Ref<Button> SetBtnEvent(Ref<Button> button, Action<> action, const std::string& label);
  Ref<Label> SetUILabelText(Ref<Label> label, const std::string& value);
  void RuntimeAdd_OnClickDefaultButton(Button& button, POPUP_BUTTON_CLICK_TYPE click_type);

  void OnCreated() override;
  void OnShown() override;

 private:
  void Close();

  Ref<Motion> fade_out_;  // makes the popup transparent while `tw` runs backwards
};

// For popups whose templates need no code of their own.
class UIPopup : public UIPopupBase {};
