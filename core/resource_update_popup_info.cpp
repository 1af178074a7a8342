#include "core/resource_update_popup_info.h"

RECORD(ResourceUpdatePopupInfo, LanguageType, Title, Message, ButtonText)

std::string ResourceUpdatePopupInfo::GetPopupMessage() const {
  std::string message = Message;
  for (size_t at = 0; (at = message.find("\\n", at)) != message.npos;) message.replace(at, 2, "\n");
  return message;
}
