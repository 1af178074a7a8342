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

// Repeats the request if the player is moved to another server before the current one has confirmed it. For requests
// that must not get lost: the client has already applied the change without waiting for an answer, or the player has
// watched an advert for it. Both servers may handle the request, so handling it twice must have no further effect.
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
