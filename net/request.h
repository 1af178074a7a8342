#pragma once
// What a request builder is made of: its message, from all its fields in the order of the schema.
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

// Not again until its answer opens the gate.
template <class Message, class... Fields>
void SendOnce(const Fields&... fields) {
  if (Network().PassGate<Message>()) Send<Message>(fields...);
}

// The same for each of several things that can be asked for at once.
template <class Message, class... Fields>
void SendOnceFor(int thing, const Fields&... fields) {
  if (Network().PassGate<Message>(thing)) Send<Message>(fields...);
}

template <class Message, class... Fields>
void SendAwaited(const Fields&... fields) {
  if (Send<Message>(fields...)) SessionManager::Instance().AwaitAnswer();
}

}  // namespace NetworkVeltrane
