#pragma once
// Interfaces of the third-party services that the game uses. All callbacks run on the main thread. A function never
// calls its callback at once, but in a later frame.
#include <optional>
#include <variant>

#include "engine/scene.h"

namespace engine {

enum class Outcome { Done, Cancelled, Failed };

// ---- signing in ----

// Signs the player in with an account of a provider such as Google. The token from GetToken proves to the game server
// who the player is. The player stays signed in when the program is started again.
class IdentityService {
 public:
  struct User {
    std::string id, name;
    // The providers with which this user can sign in, such as "google.com", in the order in which they were added.
    List<std::string> providers;
  };
  // The result of signing in with one of the classes below, such as GoogleSignIn. It proves to the identity service who
  // the player is.
  struct Credential {
    std::string provider;            // "google", "facebook" or "twitter"
    std::string token, secret = {};  // `secret` only for Twitter
  };
  // A provider that has no class of its own below, such as Apple. The identity service itself carries out the sign-in.
  struct OAuthProvider {
    std::string id;  // such as "apple.com"
    List<std::string> scopes;
    StringMap<std::string> parameters;
  };
  using SignedIn = Action<Outcome, std::string>;  // the text is the error message if the outcome is Failed

  virtual ~IdentityService() = default;
  // Calls `changed` once in the next frame, to report the current user, and then whenever CurrentUser changes.
  virtual void AddListener(Action<> changed) = 0;
  virtual void RemoveListener(const Action<>& changed) = 0;
  virtual Shared<User> CurrentUser() const = 0;  // empty when nobody is signed in
  virtual void SignIn(const Credential& credential, SignedIn callback) = 0;
  virtual void SignIn(const OAuthProvider& provider, SignedIn callback) = 0;
  virtual void SignOut() = 0;
  // `callback` gets the token or an error message. With `refresh`, a new token is made even if the last one is still
  // valid.
  virtual void GetToken(bool refresh, Action<Outcome, std::string> callback) = 0;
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
  virtual void Configure(const Configuration& configuration) = 0;  // must be called only once while the program runs
  // The text is the error message if the outcome is Failed.
  virtual void SignIn(Action<Outcome, User, std::string> callback) = 0;
  virtual void SignOut() = 0;
};

class FacebookSignIn {
 public:
  struct Token {
    std::string text, user_id;
  };
  virtual ~FacebookSignIn() = default;
  virtual bool initialized() const = 0;
  // `game_shown` is called with false when a page of Facebook covers the game, and with true when the page closes.
  virtual void Initialize(Action<> callback, Action<bool> game_shown) = 0;
  virtual void ActivateApp() = 0;                    // reports to Facebook that the game was started
  virtual std::optional<Token> Current() const = 0;  // empty when nobody is logged in
  // If logging in fails, Current() is empty when `callback` is called.
  virtual void LogIn(const List<std::string>& permissions, Action<> callback) = 0;
  virtual void LogOut() = 0;
};

class TwitterSignIn {
 public:
  struct Session {
    std::string name, token, secret;
  };
  virtual ~TwitterSignIn() = default;
  virtual bool Initialize() = 0;                       // returns whether it succeeded
  virtual std::optional<Session> Current() const = 0;  // empty when nobody is logged in
  // `failed` gets the code and the text of the error.
  virtual void LogIn(Action<Session> succeeded, Action<int, std::string> failed) = 0;
  virtual void LogOut() = 0;
};

// ---- analytics ----

class Analytics {
 public:
  struct Parameter {
    std::string name;
    std::variant<std::int64_t, std::string> value;
  };
  // Names of events and parameters that the service itself defines, and shows in its standard reports.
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

// Finds out which advert or link led the player to the game.
class Attribution {
 public:
  // The callbacks for failures get an error message. The others get data that ParseData can read.
  struct Callbacks {
    Action<std::string> conversion;  // gets data about the advert or link that led to the installation
    Action<std::string> conversion_failed;
    Action<std::string> app_opened;  // gets data about the link that has just opened the game
    Action<std::string> app_open_failed;
  };
  virtual ~Attribution() = default;
  virtual void Initialize(const std::string& developer_key, const std::string& application, Callbacks callbacks) = 0;
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual void Send(const std::string& event, const StringMap<std::string>& values = {}) = 0;
  virtual void Log(const std::string& title, const std::string& text) = 0;  // writes to the service's own log
  virtual std::string Version() const = 0;
  virtual std::string DeviceId() const = 0;
  virtual StringMap<std::string> ParseData(const std::string& data) const = 0;
};

// ---- adverts ----

class AdMob {
 public:
  class Rewarded {  // a video that is shown once, and rewards the player for watching it
   public:
    virtual ~Rewarded() = default;
    Event<> Loaded, Opening, FailedToShow, Closed;
    Event<std::string> FailedToLoad;      // called with the error message
    Event<std::optional<double>> Earned;  // called when the reward is earned; the argument is its amount, if any
    virtual void Load() = 0;
    virtual bool loaded() const = 0;
    virtual void Show() = 0;
  };
  virtual ~AdMob() = default;
  virtual void Initialize(Action<> callback) = 0;
  virtual std::unique_ptr<Rewarded> Create(const std::string& ad_unit) = 0;
};

class CorvexAds {
 public:
  enum class Shown { Completed, Skipped, Failed };
  virtual ~CorvexAds() = default;
  // In the callbacks, the bool tells whether the call succeeded, and the string is the `ad_unit` that was passed to the
  // function.
  virtual void Initialize(const std::string& game_id, bool test_mode, Action<bool> callback) = 0;
  virtual void Load(const std::string& ad_unit, Action<std::string, bool> callback) = 0;
  virtual void Show(const std::string& ad_unit, Action<std::string, Shown> callback) = 0;
};

// ---- notifications ----

// Receives messages that servers send to the device.
class PushService {
 public:
  virtual ~PushService() = default;
  // Called with the token that identifies this device, also when the token is renewed.
  Event<std::string> TokenReceived;
  static constexpr const char* Available = "Available";
  // `callback` gets Available, or the name of the problem.
  virtual void CheckAvailable(Action<std::string> callback) = 0;
  virtual std::string DefaultApplication() = 0;  // the name under which the service knows this program
  virtual void Subscribe(const std::string& topic) = 0;
};

// Notifications that the device shows at a given time, even if the game is closed.
class LocalNotifications {
 public:
  struct Channel {
    std::string id, name, description;
    int importance = 3;  // 3 is the system's default
  };
  struct Notification {
    std::string title, text, small_icon, group;
    int style = 0;         // 0: shows one line of the text, 2: the whole text
    double fire_time = 0;  // Unix seconds
  };
  virtual ~LocalNotifications() = default;
  Event<int> Received;            // called with the id when a notification arrives while the game runs
  virtual bool Initialize() = 0;  // returns whether it succeeded
  virtual void Register(const Channel& channel) = 0;
  // Replaces an earlier notification with the same id.
  virtual void Send(const Notification& notification, const std::string& channel, int id) = 0;
  virtual void Cancel(int id) = 0;  // removes the notification, whether it is scheduled or displayed
  virtual void CancelAll() = 0;
  virtual void CancelScheduled() = 0;
  virtual void CancelDisplayed() = 0;
};

// ---- community ----

// Web pages for the players of the game, which open over the game.
class Lounge {
 public:
  virtual ~Lounge() = default;
  Event<> Opened, Closed;
  // Called when the player taps a link on a web page that leads to one of the game's menus. The argument is the code of
  // this menu.
  Event<std::string> MenuLinkTapped;
  virtual std::string CountryCode() = 0;
  virtual void Initialize(const std::string& lounge_id, const std::string& client_id, const std::string& secret) = 0;
  virtual void Terminate() = 0;
  virtual void OpenHome() = 0;
  virtual void OpenMaintenance() = 0;
  virtual void OpenBoard(int board_id) = 0;
  virtual void OpenFeed(std::int64_t feed_id, bool is_temporary_id) = 0;
};

// The device's dialog for sending a text through another program.
class ShareSheet {
 public:
  virtual ~ShareSheet() = default;
  // Returns false on devices without a share sheet.
  virtual bool Share(const std::string& subject, const std::string& text, const std::string& title) = 0;
};

// The services that the program uses. The real services don't exist on a PC, so these functions return stand-ins. Tests
// can choose the stand-ins' answers and read the recorded calls through services_stand_ins.h.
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
