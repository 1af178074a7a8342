#include "engine/services_stand_ins.h"

#include <fmt/format.h>

#include "engine/device.h"
#include "engine/main_thread.h"
#include "engine/preferences.h"

namespace engine {

// A value in the data of the attribution service: a text or a flag in JSON. Flags become the text "true" or "false".
struct TextOrFlag {
  std::string text;
};
template <>
void Describe(TextOrFlag& self, Description& description) {
  bool flag = false;
  try {
    description.Field("", self.text);  // throws if the value is a flag
  } catch (const std::exception&) {
    description.Field("", flag);
    self.text = flag ? "true" : "false";
  }
}

namespace {

StandIns& stand_ins = StandIns::Instance();

template <class... Args>
void LogCall(fmt::format_string<Args...> format, Args&&... args) {
  constexpr size_t KeptCalls = 1000;
  if (stand_ins.calls.size() >= 2 * KeptCalls)
    stand_ins.calls.erase(stand_ins.calls.begin(), stand_ins.calls.begin() + KeptCalls);
  stand_ins.calls.push_back(fmt::format(format, std::forward<Args>(args)...));
}

// Calls `callback` with the results in the next frame, unless StandIns::never_answers is set.
template <class... Args, class... Results>
void Answer(const Action<Args...>& callback, Results... results) {
  if (!stand_ins.never_answers) MainThread::Post([=] { callback(results...); });
}

std::string ErrorMessage(Outcome outcome) { return outcome == Outcome::Failed ? stand_ins.error_message : ""; }

class IdentityStandIn : public IdentityService {
 public:
  void AddListener(Action<> changed) override {
    // The user who was signed in when the program last ended is still signed in.
    const std::string provider = Preferences::GetString(ProviderSetting);
    if (!stand_ins.user && !provider.empty()) stand_ins.user = MakeUser(provider);
    changed_.Add(changed);
    Answer(changed);
  }
  void RemoveListener(const Action<>& changed) override { changed_.Remove(changed); }
  Shared<User> CurrentUser() const override { return stand_ins.user; }
  void SignIn(const Credential& credential, SignedIn callback) override {
    LogCall("Identity: sign in with {}", credential.provider);
    SignIn(credential.provider + ".com", callback);
  }
  void SignIn(const OAuthProvider& provider, SignedIn callback) override {
    LogCall("Identity: sign in with {}", provider.id);
    SignIn(provider.id, callback);
  }
  void SignOut() override {
    LogCall("Identity: sign out");
    Preferences::Delete(ProviderSetting);
    if (std::exchange(stand_ins.user, nullptr)) changed_();
  }
  void GetToken(bool refresh, Action<Outcome, std::string> callback) override {
    LogCall("Identity: token{}", refresh ? ", a fresh one" : "");
    const Outcome outcome = stand_ins.user ? stand_ins.token_outcome : Outcome::Failed;
    Answer(callback, outcome, outcome == Outcome::Done ? stand_ins.user->id : ErrorMessage(outcome));
  }

 private:
  // The setting that stores the signed-in user's provider, so that the user stays signed in after a restart.
  static constexpr const char* ProviderSetting = "StandInIdentity";

  static Shared<User> MakeUser(const std::string& provider) {
    return std::make_shared<User>(User{provider + "/" + stand_ins.name, stand_ins.name, {provider}});
  }
  void SignIn(const std::string& provider, const SignedIn& callback) {
    if (stand_ins.never_answers) return;
    MainThread::Post([=, this, outcome = stand_ins.sign_in_outcome] {
      if (outcome == Outcome::Done) {
        stand_ins.user = MakeUser(provider);
        Preferences::SetString(ProviderSetting, provider);
        changed_();
      }
      callback(outcome, ErrorMessage(outcome));
    });
  }
  Event<> changed_;
};

class GoogleStandIn : public GoogleSignIn {
  void Configure(const Configuration& configuration) override {
    LogCall("Google: configure {}", configuration.web_client_id);
  }
  void SignIn(Action<Outcome, User, std::string> callback) override {
    LogCall("Google: sign in");
    Answer(callback, stand_ins.sign_in_outcome,
        stand_ins.sign_in_outcome == Outcome::Done ? User{stand_ins.name, "google token"} : User{},
        ErrorMessage(stand_ins.sign_in_outcome));
  }
  void SignOut() override { LogCall("Google: sign out"); }
};

class FacebookStandIn : public FacebookSignIn {
  bool initialized() const override { return initialized_; }
  void Initialize(Action<> callback, Action<bool> game_shown) override {
    LogCall("Facebook: initialize");
    stand_ins.facebook_game_shown = std::move(game_shown);
    initialized_ = stand_ins.facebook_works;
    Answer(callback);
  }
  void ActivateApp() override { LogCall("Facebook: activate"); }
  std::optional<Token> Current() const override { return stand_ins.facebook_token; }
  void LogIn(const List<std::string>& permissions, Action<> callback) override {
    LogCall("Facebook: log in for {}", fmt::join(permissions, ", "));
    if (stand_ins.sign_in_outcome == Outcome::Done) stand_ins.facebook_token = Token{"facebook token", stand_ins.name};
    Answer(callback);
  }
  void LogOut() override {
    LogCall("Facebook: log out");
    stand_ins.facebook_token = std::nullopt;
  }

  bool initialized_ = false;
};

class TwitterStandIn : public TwitterSignIn {
  bool Initialize() override {
    LogCall("Twitter: initialize");
    return stand_ins.twitter_works;
  }
  std::optional<Session> Current() const override { return stand_ins.twitter_session; }
  void LogIn(Action<Session> succeeded, Action<int, std::string> failed) override {
    LogCall("Twitter: log in");
    if (stand_ins.sign_in_outcome != Outcome::Done) {
      Answer(failed, /*error_code=*/1, stand_ins.error_message);
      return;
    }
    stand_ins.twitter_session = Session{stand_ins.name, "twitter token", "twitter secret"};
    Answer(succeeded, *stand_ins.twitter_session);
  }
  void LogOut() override {
    LogCall("Twitter: log out");
    stand_ins.twitter_session = std::nullopt;
  }
};

class AnalyticsStandIn : public Analytics {
  void Log(const std::string& event, const List<Parameter>& parameters) override {
    std::string line = "Analytics: " + event;
    for (const auto& [name, value] : parameters)
      std::visit([&](const auto& content) { line += fmt::format(" {}={}", name, content); }, value);
    LogCall("{}", line);
  }
};

class AttributionStandIn : public Attribution {
  void Initialize(const std::string&, const std::string& application, Callbacks callbacks) override {
    LogCall("Attribution: initialize {}", application);
    stand_ins.attribution_callbacks = std::move(callbacks);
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

class VideoStandIn : public AdMob::Rewarded {
 public:
  explicit VideoStandIn(std::string ad_unit) : ad_unit_(std::move(ad_unit)) {}
  void Load() override {
    LogCall("AdMob: load {}", ad_unit_);
    CallInNextFrame([this] {
      loaded_ = stand_ins.can_load_ads;
      if (loaded_)
        Loaded();
      else
        FailedToLoad(stand_ins.error_message);
    });
  }
  bool loaded() const override { return loaded_; }
  void Show() override {
    LogCall("AdMob: show {}", ad_unit_);
    loaded_ = false;
    CallInNextFrame([this] {
      if (!stand_ins.can_show_ads) {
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
  void CallInNextFrame(F call) {
    Answer(Action<>(&callback_owner_, call));
  }
  const std::string ad_unit_;
  bool loaded_ = false;
  Object callback_owner_;  // owns the callbacks, so that they aren't called after the video is destroyed
};

class AdMobStandIn : public AdMob {
  void Initialize(Action<> callback) override {
    LogCall("AdMob: initialize");
    if (stand_ins.can_initialize_ads) Answer(callback);
  }
  std::unique_ptr<Rewarded> Create(const std::string& ad_unit) override {
    return std::make_unique<VideoStandIn>(ad_unit);
  }
};

class CorvexAdsStandIn : public CorvexAds {
  void Initialize(const std::string& game_id, bool, Action<bool> callback) override {
    LogCall("CorvexAds: initialize {}", game_id);
    Answer(callback, stand_ins.can_initialize_ads);
  }
  void Load(const std::string& ad_unit, Action<std::string, bool> callback) override {
    LogCall("CorvexAds: load {}", ad_unit);
    Answer(callback, ad_unit, stand_ins.can_load_ads);
  }
  void Show(const std::string& ad_unit, Action<std::string, Shown> callback) override {
    LogCall("CorvexAds: show {}", ad_unit);
    const Shown result_if_shown = stand_ins.reward ? Shown::Completed : Shown::Skipped;
    Answer(callback, ad_unit, stand_ins.can_show_ads ? result_if_shown : Shown::Failed);
  }
};

class PushStandIn : public PushService {
  void CheckAvailable(Action<std::string> callback) override {
    LogCall("Push: check");
    Answer(callback, stand_ins.push_status);
  }
  std::string DefaultApplication() override { return "default"; }
  void Subscribe(const std::string& topic) override {
    LogCall("Push: subscribe to {}", topic);
    if (!stand_ins.push_token.empty()) MainThread::Post([this] { TokenReceived(stand_ins.push_token); });
  }
};

class NotificationsStandIn : public LocalNotifications {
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
    RemoveAll(State::Scheduled);
  }
  void CancelDisplayed() override {
    LogCall("Notifications: cancel displayed");
    RemoveAll(State::Displayed);
  }

  enum class State { Scheduled, Displayed };
  static void RemoveAll(State state) {
    std::erase_if(stand_ins.notifications, [&](const auto& entry) {
      const bool is_displayed = entry.second.fire_time <= Device::UnixTime();
      return is_displayed == (state == State::Displayed);
    });
  }
};

class LoungeStandIn : public Lounge {
  std::string CountryCode() override { return stand_ins.country; }
  void Initialize(const std::string& lounge_id, const std::string&, const std::string&) override {
    LogCall("Lounge: initialize {}", lounge_id);
  }
  void Terminate() override { LogCall("Lounge: terminate"); }
  void OpenHome() override { Open("home"); }
  void OpenMaintenance() override { Open("maintenance"); }
  void OpenBoard(int board_id) override { Open(fmt::format("board {}", board_id)); }
  void OpenFeed(std::int64_t feed_id, bool is_temporary_id) override {
    Open(fmt::format("feed {}{}", feed_id, is_temporary_id ? ", temporary" : ""));
  }
  void Open(const std::string& page) {
    LogCall("Lounge: open {}", page);
    if (!stand_ins.never_answers)
      MainThread::Post([this] {
        Opened();
        Closed();
      });
  }
};

class ShareSheetStandIn : public ShareSheet {
  bool Share(const std::string& subject, const std::string& text, const std::string& title) override {
    LogCall("Share: {}: {}: {}", title, subject, text);
    return false;
  }
};

// The service is never freed, since static variables of other files may still use it while the program ends.
template <class T>
T& Instance() {
  static T& service = *new T;
  return service;
}

}  // namespace

IdentityService& Services::Identity() { return Instance<IdentityStandIn>(); }
GoogleSignIn& Services::Google() { return Instance<GoogleStandIn>(); }
FacebookSignIn& Services::Facebook() { return Instance<FacebookStandIn>(); }
TwitterSignIn& Services::Twitter() { return Instance<TwitterStandIn>(); }
Analytics& Services::Analytics() { return Instance<AnalyticsStandIn>(); }
Attribution& Services::Attribution() { return Instance<AttributionStandIn>(); }
AdMob& Services::AdMob() { return Instance<AdMobStandIn>(); }
CorvexAds& Services::CorvexAds() { return Instance<CorvexAdsStandIn>(); }
PushService& Services::Push() { return Instance<PushStandIn>(); }
LocalNotifications& Services::LocalNotifications() { return Instance<NotificationsStandIn>(); }
Lounge& Services::Lounge() { return Instance<LoungeStandIn>(); }
ShareSheet& Services::ShareSheet() { return Instance<ShareSheetStandIn>(); }

StandIns& StandIns::Instance() {
  static StandIns& instance = *new StandIns;
  return instance;
}
void StandIns::Reset() { Instance() = {}; }

}  // namespace engine
