#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Base of every full-screen page. The shown pages form one stack, whose top the Escape key closes.
class PageUI : public Component {
 public:
  static inline List<Ref<PageUI>> pageStack;

  Ref<Canvas> CurPageCanvas;
  Ref<PageUI> PrevPageUI;

  // Takes the page off the stack when it is on top. Pages leave in one of the ways below, which do this first.
  virtual void OnClickClose(Action<> CallBack = nullptr);
  virtual void Release() {}

  void OnShown() override { pageStack.push_back(this); }

  static Ref<PageUI> Top();
  bool IsLeaving() const { return leaving_; }  // for the lobby, while it still is to be seen

 protected:
  enum class Change { AtOnce, BehindPicture, BehindBlack };
  // To the lobby. `behind` runs where the player can't see it, before the page is hidden; `CallBack` when the lobby
  // stands there alone. A page that is on its way already is left to it.
  void LeaveForLobby(Change change, Action<> behind, Action<> CallBack);
  // Of what lay over another page: gives that back.
  void Uncover();

 private:
  void Hide();

  bool leaving_ = false;
};
