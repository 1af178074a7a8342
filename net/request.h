#pragma once
// Functions that build a request and send it. They take the request's fields in the same two forms as Build.
//
//   void SendPushToken(const std::string& token) { Send<C2S_PushCode_Set>(token); }
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {

template <class Message, class First = typename Message::Fields, class... Rest>
bool Send(const First& first = {}, const Rest&... rest) {
  return Network().SendToServer(Build<Message>(first, rest...));
}

// Sends the request, or returns false if the previous one of this type and with this key is still unanswered. So
// requests with different keys, such as the ids of different items, may be unanswered at the same time.
template <class Message, class First = typename Message::Fields, class... Rest>
bool SendUnlessPendingFor(int key, const First& first = {}, const Rest&... rest) {
  if (!Network().TryBeginRequest<Message>(key)) return false;
  Send<Message>(first, rest...);
  return true;
}

// Sends the request, or returns false if the previous one of this type is still unanswered.
template <class Message, class First = typename Message::Fields, class... Rest>
bool SendUnlessPending(const First& first = {}, const Rest&... rest) {
  return SendUnlessPendingFor<Message>(/*key=*/0, first, rest...);
}

// Sends a request that must not get lost, such as a change that the client has already shown to the player. When the
// client moves to another server, it may send the request a second time. So use this function only for requests that
// have no further effect when they are repeated.
template <class Message, class First = typename Message::Fields, class... Rest>
void SendReliably(const First& first = {}, const Rest&... rest) {
  SessionManager::Instance().SendReliably(Build<Message>(first, rest...));
}

// Use this if the game can't continue without the answer. If no answer comes in time, the client disconnects.
template <class Message, class First = typename Message::Fields, class... Rest>
void SendAwaited(const First& first = {}, const Rest&... rest) {
  if (Send<Message>(first, rest...)) SessionManager::Instance().StartAnswerTimeout();
}

}  // namespace NetworkVeltrane
