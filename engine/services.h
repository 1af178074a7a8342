#pragma once
// Interfaces of the third-party services that the game uses. Their callbacks run on the main thread, in a later frame.
#include <optional>
#include <variant>

#include "engine/scene.h"

namespace engine {

enum class Outcome { Done, Cancelled, Failed };

// ---- signing in ----

// Turns the account of a provider into a user with an identity token, and remembers that user between runs.
class IdentityService {
 public:
  struct User {
    std::string id, name;
    List<std::string> providers;  // ids such as "google.com", in the order in which they were linked
  };
  struct Credential {
    std::string provider;  // "google", "facebook" or "twitter"
    std::string token, secret = {};
  };
  struct Federation {  // a provider to which the service itself connects, such as "apple.com"
    std::string provider;
    List<std::string> scopes;
    StringMap<std::string> parameters;
  };
  using SignedIn = Action<Outcome, std::string>;  // the text says why it failed

  virtual ~IdentityService() = default;
  virtual void Listen(Action<> changed) = 0;  // `changed` is called in the next frame, and when the user changes
  virtual void Ignore(const Action<>& changed) = 0;
  virtual Shared<User> CurrentUser() const = 0;  // empty when nobody is signed in
  virtual void SignIn(const Credential& credential, SignedIn then) = 0;
  virtual void SignIn(const Federation& federation, SignedIn then) = 0;
  virtual void SignOut() = 0;
  virtual void GetToken(bool refresh, Action<Outcome, std::string> then) = 0;  // `then` gets the token or an error
};

class GoogleSignIn {
 public:
  struct User {
    std::string name, id_token;
  };
  struct Configuration {
    bool request_email = false, request_id_token = false;
    std::string web_client_id;
  };
  virtual ~GoogleSignIn() = default;
  virtual void Configure(const Configuration& configuration) = 0;    // call it only once per run
  virtual void SignIn(Action<Outcome, User, std::string> then) = 0;  // the text says why it failed
  virtual void SignOut() = 0;
};

class FacebookSignIn {
 public:
  struct Token {
    std::string text, user_id;
  };
  virtual ~FacebookSignIn() = default;
  virtual bool initialized() const = 0;
  virtual void Initialize(Action<> then, Action<bool> shown) = 0;  // `shown`: whether the game is visible
  virtual void ActivateApp() = 0;
  virtual std::optional<Token> Current() const = 0;                             // of the user who is logged in
  virtual void LogIn(const List<std::string>& permissions, Action<> then) = 0;  // Current() tells whether it worked
  virtual void LogOut() = 0;
};

class TwitterSignIn {
 public:
  struct Session {
    std::string name, token, secret;
  };
  virtual ~TwitterSignIn() = default;
  virtual bool Initialize() = 0;
  virtual std::optional<Session> Current() const = 0;
  virtual void LogIn(Action<Session> then, Action<int, std::string> failed) = 0;  // `failed`: code and message
  virtual void LogOut() = 0;
};

// ---- analytics ----

class Analytics {
 public:
  struct Parameter {
    std::string name;
    std::variant<std::int64_t, std::string> value;
  };
  // Names of events and parameters that the service's own reports know.
  static constexpr const char *Login = "login", *SignUp = "sign_up", *LevelUp = "level_up", *PostScore = "post_score",
                              *TutorialBegin = "tutorial_begin", *TutorialComplete = "tutorial_complete",
                              *EarnVirtualCurrency = "earn_virtual_currency", *Purchase = "purchase",
                              *SpendVirtualCurrency = "spend_virtual_currency", *SelectContent = "select_content";
  static constexpr const char *Method = "method", *Level = "level", *Score = "score", *Value = "value",
                              *VirtualCurrencyName = "virtual_currency_name", *Currency = "currency",
                              *TransactionId = "transaction_id", *ContentType = "content_type", *Content = "content";

  virtual ~Analytics() = default;
  virtual void Log(const std::string& event, const List<Parameter>& parameters = {}) = 0;
};

class Attribution {
 public:
  struct Callbacks {  // they get data for ParseData, or an error message
    Action<std::string> conversion, conversion_failed, app_opened, app_open_failed;
  };
  virtual ~Attribution() = default;
  virtual void Initialize(const std::string& developer_key, const std::string& application, Callbacks callbacks) = 0;
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual void Send(const std::string& event, const StringMap<std::string>& values = {}) = 0;
  virtual void Log(const std::string& title, const std::string& text) = 0;
  virtual std::string Version() const = 0;
  virtual std::string DeviceId() const = 0;
  virtual StringMap<std::string> ParseData(const std::string& data) const = 0;
};

// ---- adverts ----

class AdMob {
 public:
  class Rewarded {  // a single video
   public:
    virtual ~Rewarded() = default;
    Event<> Loaded, Opening, FailedToShow, Closed;
    Event<std::string> FailedToLoad;      // the error message, if any
    Event<std::optional<double>> Earned;  // the reward's amount
    virtual void Load() = 0;
    virtual bool loaded() const = 0;
    virtual void Show() = 0;
  };
  virtual ~AdMob() = default;
  virtual void Initialize(Action<> then) = 0;
  virtual std::unique_ptr<Rewarded> Create(const std::string& unit) = 0;
};

class CorvexAds {
 public:
  enum class Shown { Completed, Skipped, Failed };
  virtual ~CorvexAds() = default;
  virtual void Initialize(const std::string& game, bool test, Action<bool> then) = 0;
  virtual void Load(const std::string& unit, Action<std::string, bool> then) = 0;  // `then` gets the unit and success
  virtual void Show(const std::string& unit, Action<std::string, Shown> then) = 0;
};

// ---- notifications ----

class PushService {
 public:
  virtual ~PushService() = default;
  Event<std::string> TokenReceived;
  static constexpr const char* Available = "Available";
  virtual void CheckAvailable(Action<std::string> then) = 0;  // passes the status, such as Available
  virtual std::string DefaultApplication() = 0;               // name of the default instance
  virtual void Subscribe(const std::string& topic) = 0;
};

class LocalNotifications {
 public:
  struct Channel {
    std::string id, name, description;
    int importance = 3;
  };
  struct Notification {
    std::string title, text, small_icon, group;
    int style = 0;
    double fire_time = 0;  // Unix seconds
  };
  virtual ~LocalNotifications() = default;
  Event<int> Received;  // called with the id when a notification arrives while the game runs
  virtual bool Initialize() = 0;
  virtual void Register(const Channel& channel) = 0;
  // Replaces an earlier notification with the same id.
  virtual void Send(const Notification& notification, const std::string& channel, int id) = 0;
  virtual void Cancel(int id) = 0;  // scheduled or shown
  virtual void CancelAll() = 0;
  virtual void CancelScheduled() = 0;
  virtual void CancelDisplayed() = 0;
};

// ---- community ----

class Lounge {
 public:
  virtual ~Lounge() = default;
  Event<> Opened, Closed;
  Event<std::string> MenuCode;
  virtual std::string CountryCode() = 0;
  virtual void Initialize(const std::string& lounge, const std::string& client, const std::string& secret) = 0;
  virtual void Terminate() = 0;
  virtual void OpenHome() = 0;
  virtual void OpenMaintenance() = 0;
  virtual void OpenBoard(int board) = 0;
  virtual void OpenFeed(std::int64_t feed, bool temporary) = 0;
};

class ShareSheet {
 public:
  virtual ~ShareSheet() = default;
  // Returns false on devices without a share sheet.
  virtual bool Share(const std::string& subject, const std::string& text, const std::string& title) = 0;
};

// The services that the program uses. None of them exists on this platform, so these are stand-ins: they record the
// calls, and answer as set in services_stand_ins.h.
struct Services {
  static IdentityService& Identity();
  static GoogleSignIn& Google();
  static FacebookSignIn& Facebook();
  static TwitterSignIn& Twitter();
  static engine::Analytics& Analytics();
  static engine::Attribution& Attribution();
  static engine::AdMob& AdMob();
  static engine::CorvexAds& CorvexAds();
  static PushService& Push();
  static engine::LocalNotifications& LocalNotifications();
  static engine::Lounge& Lounge();
  static engine::ShareSheet& ShareSheet();
};

}  // namespace engine
