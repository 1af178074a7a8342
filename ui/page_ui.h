#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Base of every full-screen page. The shown pages form one stack, whose top the Escape key closes.
class PageUI : public Component {
 public:
  static inline List<Ref<PageUI>> pageStack;

  Ref<Canvas> CurPageCanvas;
  Ref<PageUI> PrevPageUI;

  // Takes the page off the stack when it is on top. Pages close themselves after this, and then call back.
  virtual void OnClickClose(Action<> CallBack = nullptr);
  virtual void Release() {}

  void OnShown() override { pageStack.push_back(this); }

  static Ref<PageUI> Top();
};
