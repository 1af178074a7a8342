#pragma once
// Stand-ins for the services of other makers. They note what they are asked, and answer in the next frame what they are
// told to: a test changes the members here, or raises a service's events itself.
#include "engine/services.h"

namespace engine {

struct StandIns {
  // What was asked of all of them, in order, such as "Analytics: level_up level=3". The oldest are forgotten.
  List<std::string> calls;
  bool silent = false;  // no question gets an answer

  // Signing in, with any provider.
  Outcome sign_in = Outcome::Done;
  std::string problem = "refused";  // when it is not done
  std::string name = "Player";
  Shared<IdentityService::User> user;  // of the identity service
  Outcome token = Outcome::Done;       // the token itself is the user's id
  bool facebook_works = true, twitter_works = true;
  std::optional<FacebookSignIn::Token> facebook;
  Action<bool> facebook_shows;  // hides the game, and shows it again
  std::optional<TwitterSignIn::Session> twitter;

  // Adverts: whether there are any, and what watching one gives.
  bool ads_work = true, ads_load = true, ads_show = true;
  std::optional<double> reward = 1;

  std::string push_status = PushService::Available, push_token;  // a token is handed over when there is one
  bool notifications_work = true;
  std::map<int, LocalNotifications::Notification> notifications;  // scheduled and shown
  std::string country;                                            // that the lounge reports
  Attribution::Callbacks attribution;                             // for data of an installation or a link

  static StandIns& All();
  static void Reset();  // as they are when the program starts
};

}  // namespace engine
