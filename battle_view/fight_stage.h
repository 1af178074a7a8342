#pragma once
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/figure.h"

// A fight without rules, written in its scene: shows how figures, effects and numbers look together.
class FightStage : public Component {
 public:
  struct Player {
    std::string figure;  // its template; the name after the slash is the player's
    float column = 0, row = 0;
    std::string side = "Mine";  // or "Enemy", "Alience"
    float health = 1;
    int grade = 1;
  };
  struct Cue {
    float time = 0;
    std::string who, does, whom;  // names of players; a trigger of the figure's animator
    float column = -1, row = -1;  // where it walks to
    int amount = 0;               // of health that `whom` loses, or is given
    bool critical = false;
    std::string effect, anchor = "FX_Hit";  // on whom it is done, else on who does it
    std::string shot;                       // what flies there first
  };

  struct Stone {
    std::string avatar;
    Vector3 place;
  };

  std::string screen;    // template of what lies over the field
  std::string platform;  // on which the avatars stand
  List<Stone> stones;
  List<Player> players;
  List<Cue> cues;
  std::string death;  // effect

  void OnStart() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void DeathEffect();  // the figures' animations ask for it

 private:
  Ref<SceneObject> bars, numbers;  // parents of what floats over the field
  struct Actor {
    std::string name, side;
    Ref<SceneObject> unit, bar;
    Ref<engine::Figure> figure;
    Ref<Animator> animator;
    float health = 1, trail = 1;
  };
  Actor& Find(const std::string& name);
  void Enter(const Player& player);
  void Do(const Cue& cue);
  void Walk(Actor& actor, const Cue& cue);
  void Hit(const Cue& cue);
  void ShowNumber(const Actor& actor, const Cue& cue);
  Routine Act(Cue cue);
  Routine Fly(Cue cue);

  List<Actor> actors_;
  double began_ = 0;
  size_t next_ = 0;
  int shown_numbers_ = 0;
};
