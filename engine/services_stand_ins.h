#pragma once
// Stand-ins for the third-party services. They record calls, and answer requests in the next frame. Tests can choose
// the answers by changing the members of StandIns.
#include "engine/services.h"

namespace engine {

struct StandIns {
  // The calls to the services, in order, such as "Analytics: level_up level=3". At least the last 1000 are kept.
  List<std::string> calls;
  bool never_answers = false;

  Outcome sign_in_outcome = Outcome::Done;  // the result of signing in with any provider
  std::string error_message =
      "refused";                       // the error message when signing in, getting a token or loading an advert fails
  std::string name = "Player";         // the name of users who sign in
  Shared<IdentityService::User> user;  // the user who is signed in to the identity service
  Outcome token_outcome = Outcome::Done;                  // the outcome of IdentityService::GetToken
  bool facebook_works = true, twitter_works = true;       // whether Initialize succeeds
  std::optional<FacebookSignIn::Token> facebook_token;    // the result of FacebookSignIn::Current
  Action<bool> facebook_game_shown;                       // the callback `game_shown` of FacebookSignIn::Initialize
  std::optional<TwitterSignIn::Session> twitter_session;  // the result of TwitterSignIn::Current

  bool can_initialize_ads = true, can_load_ads = true,
       can_show_ads = true;          // whether Initialize, Load and Show succeed
  std::optional<double> reward = 1;  // the reward for watching an advert; if empty, the player skips adverts

  std::string push_status = PushService::Available;               // the result of PushService::CheckAvailable
  std::string push_token;                                         // the token that Subscribe reports, if not empty
  bool notifications_work = true;                                 // whether LocalNotifications::Initialize succeeds
  std::map<int, LocalNotifications::Notification> notifications;  // all scheduled and displayed notifications, by id
  std::string country;                                            // the result of Lounge::CountryCode
  Attribution::Callbacks attribution_callbacks;                   // the callbacks passed to Attribution::Initialize

  static StandIns& Instance();
  static void Reset();  // restores the values that all members have when the program starts
};

}  // namespace engine
