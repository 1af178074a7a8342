#include "ui/page_ui.h"

COMPONENT(PageUI, Component) { CALLS(OnClickClose) }

Ref<PageUI> PageUI::Top() {
  while (!pageStack.empty() && !pageStack.back()) pageStack.pop_back();  // pages that went with their scene
  return pageStack.empty() ? nullptr : pageStack.back();
}

void PageUI::OnClickClose(Action<>) {
  if (Top() != Ref<PageUI>(this)) return;
  pageStack.pop_back();
  Release();
}
