#pragma once
#include "ui/ui_popup_base.h"

class QuestUI : public UIPopupBase {
 public:
  bool QuestPointAction = false;
  Ref<SceneObject> QuestPoint_ParticleEnd;

  static Ref<QuestUI> ShowQuestUIPopup();
  void RefreshQuestUI() {}
  void QuestPointUpdate(int) {}
};
