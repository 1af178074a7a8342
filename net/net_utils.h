#pragma once
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "protocol/maybe.h"

namespace NetworkVeltrane {

struct Vec3;

// Runs callbacks after a delay, which is measured with the server's clock.
class SessionCounter : public Component {
 public:
  void WaitSecond(float wait_seconds, Action<> action);

 private:
  struct sTimerData {
    DateTime FinishTimeStamp;
    Action<> Callback;
  };
  Routine Wait();

  List<sTimerData> waitDatas;
  Ref<RunningRoutine> timer_routine_;
};

// Records which steps of signing in and loading the account are done, and when.
class NetworkValidator : public Component {
 public:
  enum ValidateEnum { USER_LOGIN_COMPLETE, USER_LOAD_DATA, USER_DECK_UPDATE, TIME_SYNC, TOTAL_ENUMCOUNT };

  void ValidateSign(ValidateEnum step) { ValidateSet(step, true); }
  void ValidateSet(ValidateEnum step, bool value);
  bool IsValidate(ValidateEnum step) const { return steps_[step].done; }
  bool IsValidateAll() const { return std::ranges::all_of(steps_, &Step::done); }
  // When the step was done, as DateTime::ticks; 0 if it is not done.
  std::int64_t GetTimeStamp(ValidateEnum step) const { return steps_[step].done ? steps_[step].time.ticks : 0; }
  void InitFlags() { steps_ = {}; }
  void OnConnectedSession();
  void OnDisconnectedSession();

 private:
  struct Step {
    bool done = false;
    DateTime time;
  };
  std::array<Step, TOTAL_ENUMCOUNT> steps_;
};

// Shortcuts for code that uses the network.
struct NetUtils {
  static SessionManager& Sessions() { return SessionManager::Instance(); }
  static Session& Login() { return Sessions().Login; }
  static Session& Lobby() { return Sessions().Lobby; }
  static Session& Battle() { return Sessions().Battle; }
  static Ref<Session> Connected() { return Sessions().Connected; }
  static NetworkValidator& Validate() { return *Network().Validator; }

  static void Log(const std::string& message);
  static Vector3 ToVector3(Maybe<Vec3> vector);  // (0, 0, 0) if `vector` is empty
  // The rotation that makes an object face in the direction of `vector`. No rotation if `vector` is empty.
  static engine::Quaternion ToQuaternion(Maybe<Vec3> vector);
};

}  // namespace NetworkVeltrane
