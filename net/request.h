#pragma once
// Functions that build and send a request. Their arguments are all fields of the message, in the order of the schema.
//
//   void SendPushToken(const std::string& token) { Send<C2S_PushCode_Set>(token); }
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {

template <class Message, class... Fields>
bool Send(const Fields&... fields) {
  return Network().SendToServer(Build<Message>(fields...));
}

// Sends the request unless the previous one of this type is still unanswered.
template <class Message, class... Fields>
void SendOnce(const Fields&... fields) {
  if (Network().PassGate<Message>()) Send<Message>(fields...);
}

// Like SendOnce, but requests with different keys, such as the ids of different items, may be unanswered at the same
// time.
template <class Message, class... Fields>
void SendOnceFor(int key, const Fields&... fields) {
  if (Network().PassGate<Message>(key)) Send<Message>(fields...);
}

// For requests that must not get lost, such as changes that the client has already shown to the player. If the player
// is moved to another server before the request is confirmed, the request is sent again to the new server. So it may be
// handled twice. This must have the same effect as handling it once.
template <class Message, class... Fields>
void SendReliably(const Fields&... fields) {
  SessionManager::Instance().SendReliably(Build<Message>(fields...));
}

// For requests that the game can't go on without: the connection ends if no answer comes in time.
template <class Message, class... Fields>
void SendAwaited(const Fields&... fields) {
  if (Send<Message>(fields...)) SessionManager::Instance().AwaitAnswer();
}

}  // namespace NetworkVeltrane
