#pragma once
// Keyframe animations of an object and the objects below it.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

// When an animation reaches the time, an Animator calls the operation of this name, and a Skeleton raises EventFired.
struct AnimationEvent {
  float time = 0;
  std::string name, text = {};
  int number = 0;
  float value = 0;
};

template <class T>
struct Keyed {
  float time;
  T value;
};

// In JSON each key is a list: the time in seconds, then x, y, z or r, g, b, a. A rotation may be given by z alone, a
// scale by one factor, a colour by its alpha. Positions and rotations are added to the values that the object has when
// the animation begins to set them, normally those of the template; scales and colours are multiplied with them. Only
// `active` is absolute.
struct Movement {
  List<Keyed<Vector3>> position, rotation, scale;
  List<Keyed<Color>> color;
  List<Keyed<bool>> active;
};

//   {"length": 0.6, "loop": true, "parts": {"Body/Arm": {"rotation": [[0, 0], [0.3, 20], [0.6, 0]]}},
//    "events": [{"time": 0.5, "name": "OnFinishSkill"}]}
struct Animation {
  float length = 0;  // seconds; 0: until its last key or event
  bool loop = false;
  float blend = 0;              // seconds of the transition from the pose before it
  Ease ease = Ease::InOutSine;  // between two keys
  StringMap<Movement> parts;    // by the paths of the objects; "." is the animated object itself
  List<AnimationEvent> events;

  float Length() const;
};

// Reads the fields of a component from an animation asset.
void ReadAnimations(Component& component, const std::string& asset);

// Plays one animation at a time. Values that an animation doesn't move return to those of the template.
class AnimationPlayer {
 public:
  // Keeps a reference to the animation, which must exist for as long as it plays.
  void Play(SceneObject& root, const Animation& animation, bool loop, float from = 0);
  void Stop();              // returns everything to the template's pose
  void ShowTemplatePose();  // likewise, but the next Advance continues the animation
  // Calls `on_event` for each event that it passes, in order. Returns true once it has ended, unless it loops.
  bool Advance(float seconds, Callback<const AnimationEvent&> on_event);

 private:
  struct Stance {
    Vector3 position, rotation, scale{1, 1, 1};
    Color color;
  };
  enum Value : std::uint8_t { Position = 1, Rotation = 2, Scale = 4, Colour = 8 };
  static std::uint8_t AnimatedValues(const Movement* movement);
  struct Part {
    Ref<SceneObject> object;
    Ref<Graphic> graphic;  // empty if the object has no colour
    bool active = true;    // as in the template
    Stance rest, previous;
    const Movement* movement = nullptr;
    std::uint8_t animated = 0;  // bits of Value that the animation sets; other code may change the rest
    bool sets_active = false;   // whether the animation hides and shows it

    Stance Now() const;
    void Move(std::uint8_t values);  // adds them to `animated`
    void Show(const Stance& stance) const;
  };
  Part& Find(SceneObject& object);
  void Pose();

  std::vector<Part> parts_;  // all objects that its animations have moved
  const Animation* animation_ = nullptr;
  bool loop_ = false, done_ = false;
  double length_ = 0, time_ = 0;
  double events_passed_until_ = 0;  // `on_event` was called for events up to this time
  double played_ = 0;               // seconds since Play
  int play_count_ = 0;
};

}  // namespace engine
