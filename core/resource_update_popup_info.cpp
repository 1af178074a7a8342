#include "core/resource_update_popup_info.h"

RECORD(ResourceUpdatePopupInfo, LanguageType, Title, Message, ButtonText)

std::string ResourceUpdatePopupInfo::GetPopupMessage() const {
  std::string message = Message;
  for (size_t index = 0; (index = message.find("\\n", index)) != message.npos;) message.replace(index, 2, "\n");
  return message;
}
