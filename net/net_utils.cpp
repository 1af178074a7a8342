#include "net/net_utils.h"

#include "protocol/battle_card_generated.h"

COMPONENT(NetworkVeltrane::SessionCounter, Component) {}
COMPONENT(NetworkVeltrane::NetworkValidator, Component) {}

namespace NetworkVeltrane {

static constexpr float CheckInterval = 0.05f;  // seconds

void SessionCounter::WaitSecond(float wait_seconds, Action<> action) {
  if (!action) return;
  waitDatas.push_back({NetUtils::Sessions().TimeInSession().AddSeconds(wait_seconds), std::move(action)});
  if (!timer_routine_) timer_routine_ = StartRoutine(Wait());
}

Routine SessionCounter::Wait() {
  while (!waitDatas.empty()) {
    co_await Seconds{CheckInterval};
    const DateTime now = NetUtils::Sessions().TimeInSession();
    for (size_t i = waitDatas.size(); i-- > 0;) {
      if (waitDatas[i].FinishTimeStamp > now) continue;
      const Action<> due = std::move(waitDatas[i].Callback);
      waitDatas.erase(waitDatas.begin() + static_cast<std::ptrdiff_t>(i));
      engine::Guarded(due);
    }
  }
}

void NetworkValidator::ValidateSet(ValidateEnum step, bool value) {
  steps_[step] = {value, NetUtils::Sessions().TimeInSession()};
}

void NetworkValidator::OnConnectedSession() {
  if (NetUtils::Connected()) ValidateSign(TIME_SYNC);
}

void NetworkValidator::OnDisconnectedSession() {
  // Connected() still returns the session that has just lost its connection.
  if (const Ref<Session> session = NetUtils::Connected(); session && session->SessionTitle == "Login") InitFlags();
}

void NetUtils::Log(const std::string& message) { engine::Log("NetworkLogger: " + message); }

Vector3 NetUtils::ToVector3(Maybe<Vec3> vector) {
  return vector ? Vector3{vector->X(), vector->Y(), vector->Z()} : Vector3();
}

engine::Quaternion NetUtils::ToQuaternion(Maybe<Vec3> vector) {
  return vector ? engine::Quaternion::LookRotation(ToVector3(vector)) : engine::Quaternion();
}

}  // namespace NetworkVeltrane
