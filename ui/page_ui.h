#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Base of every full-screen page. The shown pages form a stack; the Escape key closes the one on top.
class PageUI : public Component {
 public:
  static inline List<Ref<PageUI>> pageStack;  // the last page is on top

  Ref<Canvas> CurPageCanvas;  // not used at present
  Ref<PageUI> PrevPageUI;     // not used at present: pageStack contains the previous page

  // Closes the page. Pages override this function:
  // - A page that returns to the lobby calls LeaveForLobby.
  // - A page that lies over another page calls PageUI::OnClickClose, and then CloseOverlay.
  //
  // PageUI::OnClickClose only removes the page from the stack and calls Release. It does nothing if the page is not on
  // top of the stack, and ignores `callback`.
  virtual void OnClickClose(Action<> callback = nullptr);
  virtual void Release() {}  // called when OnClickClose removes the page from the stack

  void OnShown() override { pageStack.push_back(this); }

  static Ref<PageUI> Top();
  bool IsLeaving() const { return leaving_; }  // true during the transition back to the lobby

 protected:
  enum class Transition {
    AtOnce,         // the lobby replaces the page without a transition
    BehindPicture,  // a screenshot of the page covers the screen while the lobby opens, and then dissolves
    BehindBlack,    // the screen fades to black, and back
  };
  // Returns to the lobby. `before_hiding` runs just before the page is hidden, and `callback` when the transition has
  // ended. Does nothing if the page is already returning to the lobby.
  void LeaveForLobby(Transition transition, Action<> before_hiding, Action<> callback);
  // Hides this page, and shows the page below it again.
  void CloseOverlay();

 private:
  void Hide();

  bool leaving_ = false;
};
