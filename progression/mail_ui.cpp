#include "progression/mail_ui.h"

#include "ui/window_opener.h"

COMPONENT(MailUI, UIPopupBase) {}

Ref<MailUI> MailUI::ShowMailUI() { return ShowWindow<MailUI>("MailBox"); }
