#include "core/resource_update_popup_info.h"

RECORD(ResourceUpdatePopupInfo, LanguageType, Title, Message, ButtonText)

std::string ResourceUpdatePopupInfo::GetPopupMessage() const {
  // In `Message`, a backslash and an "n" stand for a line break.
  std::string message = Message;
  for (size_t index = message.find("\\n"); index != message.npos; index = message.find("\\n", index))
    message.replace(index, 2, "\n");
  return message;
}
