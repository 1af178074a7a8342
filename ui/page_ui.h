#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Base of every full-screen page. The shown pages form a stack; the Escape key closes the one on top.
class PageUI : public Component {
 public:
  static inline List<Ref<PageUI>> pageStack;  // the last page is on top

  Ref<Canvas> CurPageCanvas;
  Ref<PageUI> PrevPageUI;

  // Removes the page from the stack if it is on top. Overrides must also hide the page: either with LeaveForLobby,
  // which calls this function itself, or by calling this function and then CloseOverlay.
  virtual void OnClickClose(Action<> CallBack = nullptr);
  virtual void Release() {}

  void OnShown() override { pageStack.push_back(this); }

  static Ref<PageUI> Top();
  bool IsLeaving() const { return leaving_; }  // true during the transition back to the lobby

 protected:
  // What hides the change from the page to the lobby: nothing, a picture of the page that then dissolves, or a black
  // screen.
  enum class Change { AtOnce, BehindPicture, BehindBlack };
  // Returns to the lobby. `while_covered` runs just before the page is hidden, and `CallBack` when the transition has
  // ended. Does nothing if the page is already returning to the lobby.
  void LeaveForLobby(Change change, Action<> while_covered, Action<> CallBack);
  // Hides this page, which lies over another one, and shows that other page again.
  void CloseOverlay();

 private:
  void Hide();

  bool leaving_ = false;
};
