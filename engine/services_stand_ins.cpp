#include "engine/services_stand_ins.h"

#include <fmt/format.h>

#include "engine/device.h"
#include "engine/main_thread.h"
#include "engine/preferences.h"

namespace engine {

// A value in the data of the attribution service: a text, or true or false.
struct TextOrFlag {
  std::string text;
};
template <>
void Describe(TextOrFlag& self, Description& description) {
  bool flag = false;
  try {
    description.Field("", self.text);
  } catch (const std::exception&) {
    description.Field("", flag);
    self.text = flag ? "true" : "false";
  }
}

namespace {

StandIns& stand_ins = StandIns::Instance();

template <class... Args>
void LogCall(fmt::format_string<Args...> format, Args&&... args) {
  constexpr size_t MinCalls = 1000;
  if (stand_ins.calls.size() >= 2 * MinCalls)
    stand_ins.calls.erase(stand_ins.calls.begin(), stand_ins.calls.begin() + MinCalls);
  stand_ins.calls.push_back(fmt::format(format, std::forward<Args>(args)...));
}

template <class... Args, class... Given>
void Answer(const Action<Args...>& then, Given... answer) {
  if (!stand_ins.silent) MainThread::Post([=] { then(answer...); });
}

std::string Problem(Outcome outcome) { return outcome == Outcome::Failed ? stand_ins.problem : ""; }

class Identity : public IdentityService {
 public:
  void Listen(Action<> changed) override {
    if (const std::string provider = Preferences::GetString(Remembered); !stand_ins.user && !provider.empty())
      stand_ins.user = Of(provider);
    changed_.Add(changed);
    Answer(changed);
  }
  void Ignore(const Action<>& changed) override { changed_.Remove(changed); }
  Shared<User> CurrentUser() const override { return stand_ins.user; }
  void SignIn(const Credential& credential, SignedIn then) override {
    LogCall("Identity: sign in with {}", credential.provider);
    SignIn(credential.provider + ".com", then);
  }
  void SignIn(const Federation& federation, SignedIn then) override {
    LogCall("Identity: sign in with {}", federation.provider);
    SignIn(federation.provider, then);
  }
  void SignOut() override {
    LogCall("Identity: sign out");
    Preferences::Delete(Remembered);
    if (std::exchange(stand_ins.user, nullptr)) changed_();
  }
  void GetToken(bool refresh, Action<Outcome, std::string> then) override {
    LogCall("Identity: token{}", refresh ? ", a fresh one" : "");
    const Outcome outcome = stand_ins.user ? stand_ins.token : Outcome::Failed;
    Answer(then, outcome, outcome == Outcome::Done ? stand_ins.user->id : Problem(outcome));
  }

 private:
  static constexpr const char* Remembered = "StandInIdentity";  // setting: the provider of the user who is signed in

  static Shared<User> Of(const std::string& provider) {
    return std::make_shared<User>(User{provider + "/" + stand_ins.name, stand_ins.name, {provider}});
  }
  void SignIn(const std::string& provider, const SignedIn& then) {
    if (stand_ins.silent) return;
    MainThread::Post([=, this, outcome = stand_ins.sign_in] {
      if (outcome == Outcome::Done) {
        stand_ins.user = Of(provider);
        Preferences::SetString(Remembered, provider);
        changed_();
      }
      then(outcome, Problem(outcome));
    });
  }
  Event<> changed_;
};

class Google : public GoogleSignIn {
  void Configure(const Configuration& configuration) override {
    LogCall("Google: configure {}", configuration.web_client_id);
  }
  void SignIn(Action<Outcome, User, std::string> then) override {
    LogCall("Google: sign in");
    Answer(then, stand_ins.sign_in, stand_ins.sign_in == Outcome::Done ? User{stand_ins.name, "google token"} : User{},
        Problem(stand_ins.sign_in));
  }
  void SignOut() override { LogCall("Google: sign out"); }
};

class Facebook : public FacebookSignIn {
  bool initialized() const override { return initialized_; }
  void Initialize(Action<> then, Action<bool> shown) override {
    LogCall("Facebook: initialize");
    stand_ins.facebook_shows = std::move(shown);
    initialized_ = stand_ins.facebook_works;
    Answer(then);
  }
  void ActivateApp() override { LogCall("Facebook: activate"); }
  std::optional<Token> Current() const override { return stand_ins.facebook; }
  void LogIn(const List<std::string>& permissions, Action<> then) override {
    LogCall("Facebook: log in for {}", fmt::join(permissions, ", "));
    if (stand_ins.sign_in == Outcome::Done) stand_ins.facebook = Token{"facebook token", stand_ins.name};
    Answer(then);
  }
  void LogOut() override {
    LogCall("Facebook: log out");
    stand_ins.facebook = std::nullopt;
  }

  bool initialized_ = false;
};

class Twitter : public TwitterSignIn {
  bool Initialize() override {
    LogCall("Twitter: initialize");
    return stand_ins.twitter_works;
  }
  std::optional<Session> Current() const override { return stand_ins.twitter; }
  void LogIn(Action<Session> then, Action<int, std::string> failed) override {
    LogCall("Twitter: log in");
    if (stand_ins.sign_in != Outcome::Done) {
      Answer(failed, 1, stand_ins.problem);
      return;
    }
    stand_ins.twitter = Session{stand_ins.name, "twitter token", "twitter secret"};
    Answer(then, *stand_ins.twitter);
  }
  void LogOut() override {
    LogCall("Twitter: log out");
    stand_ins.twitter = std::nullopt;
  }
};

class AnalyticsLog : public Analytics {
  void Log(const std::string& event, const List<Parameter>& parameters) override {
    std::string line = "Analytics: " + event;
    for (const auto& [name, value] : parameters)
      std::visit([&](const auto& given) { line += fmt::format(" {}={}", name, given); }, value);
    LogCall("{}", line);
  }
};

class AttributionLog : public Attribution {
  void Initialize(const std::string&, const std::string& application, Callbacks callbacks) override {
    LogCall("Attribution: initialize {}", application);
    stand_ins.attribution = std::move(callbacks);
  }
  void Start() override { LogCall("Attribution: start"); }
  void Stop() override { LogCall("Attribution: stop"); }
  void Send(const std::string& event, const StringMap<std::string>& values) override {
    std::string line = "Attribution: " + event;
    for (const auto& [name, value] : values) line += fmt::format(" {}={}", name, value);
    LogCall("{}", line);
  }
  void Log(const std::string& title, const std::string& text) override {
    LogCall("Attribution log: {} {}", title, text);
  }
  std::string Version() const override { return "stand-in"; }
  std::string DeviceId() const override { return "device"; }
  StringMap<std::string> ParseData(const std::string& data) const override {
    StringMap<std::string> texts;
    for (const auto& [name, value] : FromJson<StringMap<TextOrFlag>>(data)) texts.emplace_back(name, value.text);
    return texts;
  }
};

class Video : public AdMob::Rewarded {
 public:
  explicit Video(std::string unit) : unit_(std::move(unit)) {}
  void Load() override {
    LogCall("AdMob: load {}", unit_);
    Later([this] {
      loaded_ = stand_ins.ads_load;
      if (loaded_)
        Loaded();
      else
        FailedToLoad(stand_ins.problem);
    });
  }
  bool loaded() const override { return loaded_; }
  void Show() override {
    LogCall("AdMob: show {}", unit_);
    loaded_ = false;
    Later([this] {
      if (!stand_ins.ads_show) {
        FailedToShow();
        return;
      }
      Opening();
      if (stand_ins.reward) Earned(stand_ins.reward);
      Closed();
    });
  }

 private:
  template <class F>
  void Later(F call) {
    Answer(Action<>(&alive_, call));
  }
  const std::string unit_;
  bool loaded_ = false;
  Object alive_;
};

class AdMobNetwork : public AdMob {
  void Initialize(Action<> then) override {
    LogCall("AdMob: initialize");
    if (stand_ins.ads_work) Answer(then);
  }
  std::unique_ptr<Rewarded> Create(const std::string& unit) override { return std::make_unique<Video>(unit); }
};

class CorvexNetwork : public CorvexAds {
  void Initialize(const std::string& game, bool, Action<bool> then) override {
    LogCall("CorvexAds: initialize {}", game);
    Answer(then, stand_ins.ads_work);
  }
  void Load(const std::string& unit, Action<std::string, bool> then) override {
    LogCall("CorvexAds: load {}", unit);
    Answer(then, unit, stand_ins.ads_load);
  }
  void Show(const std::string& unit, Action<std::string, Shown> then) override {
    LogCall("CorvexAds: show {}", unit);
    Answer(then, unit, !stand_ins.ads_show ? Shown::Failed : stand_ins.reward ? Shown::Completed : Shown::Skipped);
  }
};

class Push : public PushService {
  void CheckAvailable(Action<std::string> then) override {
    LogCall("Push: check");
    Answer(then, stand_ins.push_status);
  }
  std::string DefaultApplication() override { return "default"; }
  void Subscribe(const std::string& topic) override {
    LogCall("Push: subscribe to {}", topic);
    if (!stand_ins.push_token.empty()) MainThread::Post([this] { TokenReceived(stand_ins.push_token); });
  }
};

class Notices : public LocalNotifications {
  bool Initialize() override { return stand_ins.notifications_work; }
  void Register(const Channel& channel) override { LogCall("Notifications: channel {}", channel.id); }
  void Send(const Notification& notification, const std::string& channel, int id) override {
    LogCall("Notifications: send {} on {}", id, channel);
    stand_ins.notifications.insert_or_assign(id, notification);
  }
  void Cancel(int id) override {
    LogCall("Notifications: cancel {}", id);
    stand_ins.notifications.erase(id);
  }
  void CancelAll() override {
    LogCall("Notifications: cancel all");
    stand_ins.notifications.clear();
  }
  void CancelScheduled() override {
    LogCall("Notifications: cancel scheduled");
    Cancel(false);
  }
  void CancelDisplayed() override {
    LogCall("Notifications: cancel displayed");
    Cancel(true);
  }

  static void Cancel(bool displayed) {
    std::erase_if(stand_ins.notifications,
        [&](const auto& entry) { return displayed == (entry.second.fire_time <= Device::UnixTime()); });
  }
};

class LoungePage : public Lounge {
  std::string CountryCode() override { return stand_ins.country; }
  void Initialize(const std::string& lounge, const std::string&, const std::string&) override {
    LogCall("Lounge: initialize {}", lounge);
  }
  void Terminate() override { LogCall("Lounge: terminate"); }
  void OpenHome() override { Open("home"); }
  void OpenMaintenance() override { Open("maintenance"); }
  void OpenBoard(int board) override { Open(fmt::format("board {}", board)); }
  void OpenFeed(std::int64_t feed, bool temporary) override {
    Open(fmt::format("feed {}{}", feed, temporary ? ", temporary" : ""));
  }
  void Open(const std::string& what) {
    LogCall("Lounge: open {}", what);
    if (!stand_ins.silent)
      MainThread::Post([this] {
        Opened();
        Closed();
      });
  }
};

class Sheet : public ShareSheet {
  bool Share(const std::string& subject, const std::string& text, const std::string& title) override {
    LogCall("Share: {}: {}: {}", title, subject, text);
    return false;
  }
};

// Never freed, since static variables of other files may still use it while the program ends.
template <class T>
T& Instance() {
  static T& service = *new T;
  return service;
}

}  // namespace

IdentityService& Services::Identity() { return Instance<engine::Identity>(); }
GoogleSignIn& Services::Google() { return Instance<engine::Google>(); }
FacebookSignIn& Services::Facebook() { return Instance<engine::Facebook>(); }
TwitterSignIn& Services::Twitter() { return Instance<engine::Twitter>(); }
Analytics& Services::Analytics() { return Instance<AnalyticsLog>(); }
Attribution& Services::Attribution() { return Instance<AttributionLog>(); }
AdMob& Services::AdMob() { return Instance<AdMobNetwork>(); }
CorvexAds& Services::CorvexAds() { return Instance<CorvexNetwork>(); }
PushService& Services::Push() { return Instance<engine::Push>(); }
LocalNotifications& Services::LocalNotifications() { return Instance<Notices>(); }
Lounge& Services::Lounge() { return Instance<LoungePage>(); }
ShareSheet& Services::ShareSheet() { return Instance<Sheet>(); }

StandIns& StandIns::Instance() {
  static StandIns& all = *new StandIns;
  return all;
}
void StandIns::Reset() { Instance() = {}; }

}  // namespace engine
