#pragma once
// Build and send a request. The arguments are all its fields, in the order of the schema.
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

// Sends the request unless its previous one is still unanswered.
template <class Message, class... Fields>
void SendOnce(const Fields&... fields) {
  if (Network().PassGate<Message>()) Send<Message>(fields...);
}

// Like SendOnce, but requests for different things may be unanswered at the same time.
template <class Message, class... Fields>
void SendOnceFor(int thing, const Fields&... fields) {
  if (Network().PassGate<Message>(thing)) Send<Message>(fields...);
}

// For requests that must not get lost when the player is moved to another server: the client has made the change
// already and no answer would correct it, or the player has watched an advert for it. Without an answer, two servers
// may handle the request, so this must do the same as handling it once.
template <class Message, class... Fields>
void SendReliably(const Fields&... fields) {
  SessionManager::Instance().SendReliably(Build<Message>(fields...));
}

template <class Message, class... Fields>
void SendAwaited(const Fields&... fields) {
  if (Send<Message>(fields...)) SessionManager::Instance().AwaitAnswer();
}

}  // namespace NetworkVeltrane
