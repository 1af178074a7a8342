#pragma once
// Functions that build a request and send it. Their arguments are the values of all fields of the request, in the order
// in which the .fbs file declares the fields.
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

// Sends the request, or returns false if the previous one of this type and with this key is still unanswered. So
// requests with different keys, such as the ids of different items, may be unanswered at the same time.
template <class Message, class... Fields>
bool SendUnlessPendingFor(int key, const Fields&... fields) {
  if (!Network().TryBeginRequest<Message>(key)) return false;
  Send<Message>(fields...);
  return true;
}

// Sends the request, or returns false if the previous one of this type is still unanswered.
template <class Message, class... Fields>
bool SendUnlessPending(const Fields&... fields) {
  return SendUnlessPendingFor<Message>(/*key=*/0, fields...);
}

// Sends a request that must not get lost, such as a change that the client has already shown to the player. When the
// client moves to another server, it may send the request a second time. So use this function only for requests that
// have no further effect when they are repeated.
template <class Message, class... Fields>
void SendReliably(const Fields&... fields) {
  SessionManager::Instance().SendReliably(Build<Message>(fields...));
}

// Use this if the game can't continue without the answer. If no answer comes in time, the client disconnects.
template <class Message, class... Fields>
void SendAwaited(const Fields&... fields) {
  if (Send<Message>(fields...)) SessionManager::Instance().StartAnswerTimeout();
}

}  // namespace NetworkVeltrane
