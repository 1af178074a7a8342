#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Base of every full-screen page. The shown pages form a stack; the Escape key closes the one on top.
class PageUI : public Component {
 public:
  static inline List<Ref<PageUI>> pageStack;

  Ref<Canvas> CurPageCanvas;
  Ref<PageUI> PrevPageUI;

  // Takes the page off the stack if it is on top. Overrides close the page with LeaveForLobby, which calls this, or
  // call this and then Uncover.
  virtual void OnClickClose(Action<> CallBack = nullptr);
  virtual void Release() {}

  void OnShown() override { pageStack.push_back(this); }

  static Ref<PageUI> Top();
  bool IsLeaving() const { return leaving_; }  // already returning to the lobby, though still visible

 protected:
  enum class Change { AtOnce, BehindPicture, BehindBlack };
  // Returns to the lobby. `while_covered` runs while the player can't see the change, just before the page is hidden;
  // `CallBack` runs when the transition has ended. Does nothing if the page is already leaving.
  void LeaveForLobby(Change change, Action<> while_covered, Action<> CallBack);
  // Closes a page that lies over another one, and shows that one again.
  void Uncover();

 private:
  void Hide();

  bool leaving_ = false;
};
