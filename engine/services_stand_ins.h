#pragma once
// Stand-ins for the third-party services. They record the calls, and answer in the next frame as the members here say.
// Tests change these members, or raise a service's events themselves.
#include "engine/services.h"

namespace engine {

struct StandIns {
  // The calls to all services, in order, such as "Analytics: level_up level=3". The oldest are dropped.
  List<std::string> calls;
  bool silent = false;  // true: no request is answered

  // Signing in, with any provider.
  Outcome sign_in = Outcome::Done;
  std::string problem = "refused";  // the error message when signing in or loading an advert fails
  std::string name = "Player";
  Shared<IdentityService::User> user;  // of the identity service
  Outcome token = Outcome::Done;       // the token itself is the user's id
  bool facebook_works = true, twitter_works = true;
  std::optional<FacebookSignIn::Token> facebook;
  Action<bool> facebook_shows;  // as passed to Initialize: hides the game, and shows it again
  std::optional<TwitterSignIn::Session> twitter;

  // Adverts: which steps work, and the reward for watching one. Without a reward, the player has skipped it.
  bool ads_work = true, ads_load = true, ads_show = true;
  std::optional<double> reward = 1;

  std::string push_status = PushService::Available, push_token;  // the token for TokenReceived; empty: none
  bool notifications_work = true;
  std::map<int, LocalNotifications::Notification> notifications;  // scheduled and shown
  std::string country;                                            // for Lounge::CountryCode
  Attribution::Callbacks attribution;                             // as passed to Initialize

  static StandIns& Instance();
  static void Reset();  // restores the values that they have when the program starts
};

}  // namespace engine
