#include "ui/swipe.h"

COMPONENT(Swipe, ScrollView) { OPTIONAL(parentDrag, parentScrollRect) }

using engine::DragTarget, engine::PointerEvent;

void Swipe::OnCreated() {
  ScrollView::OnCreated();
  for (SceneObject* ancestor = object().parent(); ancestor && !parentDrag; ancestor = ancestor->parent())
    if (ancestor->Get<ISwipeDrag>()) parentDrag = ancestor;
  if (!parentScrollRect && object().parent()) parentScrollRect = object().parent()->GetInParent<ScrollView>();
}

void Swipe::PassToParent(DragFunction function, const PointerEvent& event) {
  if (parentDrag) {
    DragTarget& pager = *parentDrag->Get<ISwipeDrag>();
    (pager.*function)(event);
  }
  if (parentScrollRect) {
    DragTarget& view = *parentScrollRect;
    (view.*function)(event);
  }
}

void Swipe::OnBeginDrag(const PointerEvent& event) {
  forParent = std::abs(event.delta.x) > std::abs(event.delta.y);
  if (forParent) {
    PassToParent(&DragTarget::OnBeginDrag, event);
  } else {
    ScrollView::OnBeginDrag(event);
  }
}

void Swipe::OnDrag(const PointerEvent& event) {
  if (forParent) {
    PassToParent(&DragTarget::OnDrag, event);
  } else {
    ScrollView::OnDrag(event);
  }
}

void Swipe::OnEndDrag(const PointerEvent& event) {
  if (forParent) {
    PassToParent(&DragTarget::OnEndDrag, event);
  } else {
    ScrollView::OnEndDrag(event);
  }
}
