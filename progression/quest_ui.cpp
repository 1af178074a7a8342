#include "progression/quest_ui.h"

#include "ui/window_opener.h"

COMPONENT(QuestUI, UIPopupBase) {}

Ref<QuestUI> QuestUI::ShowQuestUIPopup() { return ShowWindow<QuestUI>("QuestUI"); }
