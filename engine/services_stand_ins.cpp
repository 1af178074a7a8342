#include "engine/services_stand_ins.h"

#include <fmt/format.h>

#include "engine/answers.h"
#include "engine/device.h"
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

StandIns& our = StandIns::All();

template <class... Args>
void Note(fmt::format_string<Args...> format, Args&&... args) {
  constexpr size_t Kept = 1000;
  if (our.calls.size() >= 2 * Kept) our.calls.erase(our.calls.begin(), our.calls.begin() + Kept);
  our.calls.push_back(fmt::format(format, std::forward<Args>(args)...));
}

template <class... Args, class... Given>
void Answer(const Action<Args...>& then, Given... answer) {
  if (!our.silent) Answers::Post([=] { then(answer...); });
}

std::string Problem(Outcome outcome) { return outcome == Outcome::Failed ? our.problem : ""; }

class Identity : public IdentityService {
 public:
  void Listen(Action<> changed) override {
    if (const std::string provider = Preferences::GetString(Remembered); !our.user && !provider.empty())
      our.user = Of(provider);
    changed_.Add(changed);
    Answer(changed);
  }
  void Ignore(const Action<>& changed) override { changed_.Remove(changed); }
  Shared<User> CurrentUser() const override { return our.user; }
  void SignIn(const Credential& credential, SignedIn then) override {
    Note("Identity: sign in with {}", credential.provider);
    SignIn(credential.provider + ".com", then);
  }
  void SignIn(const Federation& federation, SignedIn then) override {
    Note("Identity: sign in with {}", federation.provider);
    SignIn(federation.provider, then);
  }
  void SignOut() override {
    Note("Identity: sign out");
    Preferences::Delete(Remembered);
    if (std::exchange(our.user, nullptr)) changed_();
  }
  void GetToken(bool refresh, Action<Outcome, std::string> then) override {
    Note("Identity: token{}", refresh ? ", a fresh one" : "");
    const Outcome outcome = our.user ? our.token : Outcome::Failed;
    Answer(then, outcome, outcome == Outcome::Done ? our.user->id : Problem(outcome));
  }

 private:
  static constexpr const char* Remembered = "StandInIdentity";  // setting: the provider of the user who is signed in

  static Shared<User> Of(const std::string& provider) {
    return std::make_shared<User>(User{provider + "/" + our.name, our.name, {provider}});
  }
  void SignIn(const std::string& provider, const SignedIn& then) {
    if (our.silent) return;
    Answers::Post([=, this, outcome = our.sign_in] {
      if (outcome == Outcome::Done) {
        our.user = Of(provider);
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
    Note("Google: configure {}", configuration.web_client_id);
  }
  void SignIn(Action<Outcome, User, std::string> then) override {
    Note("Google: sign in");
    Answer(then, our.sign_in, our.sign_in == Outcome::Done ? User{our.name, "google token"} : User{},
        Problem(our.sign_in));
  }
  void SignOut() override { Note("Google: sign out"); }
};

class Facebook : public FacebookSignIn {
  bool initialized() const override { return initialized_; }
  void Initialize(Action<> then, Action<bool> shown) override {
    Note("Facebook: initialize");
    our.facebook_shows = std::move(shown);
    initialized_ = our.facebook_works;
    Answer(then);
  }
  void ActivateApp() override { Note("Facebook: activate"); }
  std::optional<Token> Current() const override { return our.facebook; }
  void LogIn(const List<std::string>& permissions, Action<> then) override {
    Note("Facebook: log in for {}", fmt::join(permissions, ", "));
    if (our.sign_in == Outcome::Done) our.facebook = Token{"facebook token", our.name};
    Answer(then);
  }
  void LogOut() override {
    Note("Facebook: log out");
    our.facebook = std::nullopt;
  }

  bool initialized_ = false;
};

class Twitter : public TwitterSignIn {
  bool Initialize() override { return Note("Twitter: initialize"), our.twitter_works; }
  std::optional<Session> Current() const override { return our.twitter; }
  void LogIn(Action<Session> then, Action<int, std::string> failed) override {
    Note("Twitter: log in");
    if (our.sign_in != Outcome::Done) return Answer(failed, 1, our.problem);
    our.twitter = Session{our.name, "twitter token", "twitter secret"};
    Answer(then, *our.twitter);
  }
  void LogOut() override {
    Note("Twitter: log out");
    our.twitter = std::nullopt;
  }
};

class AnalyticsLog : public Analytics {
  void Log(const std::string& event, const List<Parameter>& parameters) override {
    std::string line = "Analytics: " + event;
    for (const auto& [name, value] : parameters)
      std::visit([&](const auto& given) { line += fmt::format(" {}={}", name, given); }, value);
    Note("{}", line);
  }
};

class AttributionLog : public Attribution {
  void Initialize(const std::string&, const std::string& application, Callbacks callbacks) override {
    Note("Attribution: initialize {}", application);
    our.attribution = std::move(callbacks);
  }
  void Start() override { Note("Attribution: start"); }
  void Stop() override { Note("Attribution: stop"); }
  void Send(const std::string& event, const Members<std::string>& values) override {
    std::string line = "Attribution: " + event;
    for (const auto& [name, value] : values) line += fmt::format(" {}={}", name, value);
    Note("{}", line);
  }
  void Log(const std::string& title, const std::string& text) override { Note("Attribution log: {} {}", title, text); }
  std::string Version() const override { return "stand-in"; }
  std::string DeviceId() const override { return "device"; }
  Members<std::string> ParseData(const std::string& data) const override {
    Members<std::string> texts;
    for (const auto& [name, value] : FromJson<Members<TextOrFlag>>(data)) texts.emplace_back(name, value.text);
    return texts;
  }
};

class Video : public AdMob::Rewarded {
 public:
  explicit Video(std::string unit) : unit_(std::move(unit)) {}
  void Load() override {
    Note("AdMob: load {}", unit_);
    Later([this] {
      loaded_ = our.ads_load;
      if (loaded_)
        Loaded();
      else
        FailedToLoad(our.problem);
    });
  }
  bool loaded() const override { return loaded_; }
  void Show() override {
    Note("AdMob: show {}", unit_);
    loaded_ = false;
    Later([this] {
      if (!our.ads_show) return FailedToShow();
      Opening();
      if (our.reward) Earned(our.reward);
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
    Note("AdMob: initialize");
    if (our.ads_work) Answer(then);
  }
  std::unique_ptr<Rewarded> Create(const std::string& unit) override { return std::make_unique<Video>(unit); }
};

class CorvexNetwork : public CorvexAds {
  void Initialize(const std::string& game, bool, Action<bool> then) override {
    Note("CorvexAds: initialize {}", game);
    Answer(then, our.ads_work);
  }
  void Load(const std::string& unit, Action<std::string, bool> then) override {
    Note("CorvexAds: load {}", unit);
    Answer(then, unit, our.ads_load);
  }
  void Show(const std::string& unit, Action<std::string, Shown> then) override {
    Note("CorvexAds: show {}", unit);
    Answer(then, unit, !our.ads_show ? Shown::Failed : our.reward ? Shown::Completed : Shown::Skipped);
  }
};

class Push : public PushService {
  void CheckAvailable(Action<std::string> then) override {
    Note("Push: check");
    Answer(then, our.push_status);
  }
  std::string DefaultApplication() override { return "default"; }
  void Subscribe(const std::string& topic) override {
    Note("Push: subscribe to {}", topic);
    if (!our.push_token.empty()) Answers::Post([this] { TokenReceived(our.push_token); });
  }
};

class Notices : public LocalNotifications {
  bool Initialize() override { return our.notifications_work; }
  void Register(const Channel& channel) override { Note("Notifications: channel {}", channel.id); }
  void Send(const Notification& notification, const std::string& channel, int id) override {
    Note("Notifications: send {} on {}", id, channel);
    our.notifications.insert_or_assign(id, notification);
  }
  void Cancel(int id) override {
    Note("Notifications: cancel {}", id);
    our.notifications.erase(id);
  }
  void CancelAll() override {
    Note("Notifications: cancel all");
    our.notifications.clear();
  }
  void CancelScheduled() override {
    Note("Notifications: cancel scheduled");
    Cancel(false);
  }
  void CancelDisplayed() override {
    Note("Notifications: cancel displayed");
    Cancel(true);
  }

  static void Cancel(bool displayed) {
    std::erase_if(
        our.notifications, [&](const auto& one) { return displayed == (one.second.fire_time <= Device::UnixTime()); });
  }
};

class LoungePage : public Lounge {
  std::string CountryCode() override { return our.country; }
  void Initialize(const std::string& lounge, const std::string&, const std::string&) override {
    Note("Lounge: initialize {}", lounge);
  }
  void Terminate() override { Note("Lounge: terminate"); }
  void OpenHome() override { Open("home"); }
  void OpenMaintenance() override { Open("maintenance"); }
  void OpenBoard(int board) override { Open(fmt::format("board {}", board)); }
  void OpenFeed(std::int64_t feed, bool temporary) override {
    Open(fmt::format("feed {}{}", feed, temporary ? ", temporary" : ""));
  }
  void Open(const std::string& what) {
    Note("Lounge: open {}", what);
    if (!our.silent)
      Answers::Post([this] {
        Opened();
        Closed();
      });
  }
};

class Sheet : public ShareSheet {
  bool Share(const std::string& subject, const std::string& text, const std::string& title) override {
    Note("Share: {}: {}: {}", title, subject, text);
    return false;
  }
};

// Never freed, since static variables of other files may still use it while the program ends.
template <class T>
T& The() {
  static T& service = *new T;
  return service;
}

}  // namespace

IdentityService& Services::Identity() { return The<engine::Identity>(); }
GoogleSignIn& Services::Google() { return The<engine::Google>(); }
FacebookSignIn& Services::Facebook() { return The<engine::Facebook>(); }
TwitterSignIn& Services::Twitter() { return The<engine::Twitter>(); }
Analytics& Services::Analytics() { return The<AnalyticsLog>(); }
Attribution& Services::Attribution() { return The<AttributionLog>(); }
AdMob& Services::AdMob() { return The<AdMobNetwork>(); }
CorvexAds& Services::CorvexAds() { return The<CorvexNetwork>(); }
PushService& Services::Push() { return The<engine::Push>(); }
LocalNotifications& Services::LocalNotifications() { return The<Notices>(); }
Lounge& Services::Lounge() { return The<LoungePage>(); }
ShareSheet& Services::ShareSheet() { return The<Sheet>(); }

StandIns& StandIns::All() {
  static StandIns& all = *new StandIns;
  return all;
}
void StandIns::Reset() { All() = {}; }

}  // namespace engine
