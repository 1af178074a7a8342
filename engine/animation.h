#pragma once
// Keyed movement of an object and of those below it.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

// At its time an animator calls the operation of that name, and a skeleton tells who listens.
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

// In text each key is a list: its time in seconds and what stands there, as x, y, z or as r, g, b, a. A rotation may be
// z alone, a scale one factor, a colour its alpha alone. All but `active` counts from how the template stands:
// positions and rotations add to it, scales and colours multiply it.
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
  float blend = 0;              // seconds in which it takes over from what was shown before
  Ease ease = Ease::InOutSine;  // between two keys
  Members<Movement> parts;      // by their paths; "." is the animated object itself
  List<AnimationEvent> events;

  float Length() const;
};

// Reads the fields of a component that names an asset for them.
void ReadAnimations(Component& component, const std::string& asset);

// Plays one animation at a time. What it leaves alone goes back to how the template stands.
class AnimationPlayer {
 public:
  // The animation stays where it is for as long as it plays.
  void Play(SceneObject& root, const Animation& animation, bool loop, float from = 0);
  void Stop();  // all stands as in the template
  void Rest();  // the same, until it goes on
  // Tells of the events that it passes, in their order. True once it is at its end, which one that loops never is.
  bool Advance(float seconds, Callback<const AnimationEvent&> happens);

 private:
  struct Stance {
    Vector3 position, rotation, scale{1, 1, 1};
    Color color;
  };
  enum Value : std::uint8_t { Position = 1, Rotation = 2, Scale = 4, Colour = 8 };
  static std::uint8_t Moved(const Movement* by);
  struct Part {
    Ref<SceneObject> object;
    Ref<Graphic> graphic;  // none: it has no colour
    bool active = true;    // as the template has it
    Stance rest, before;
    const Movement* movement = nullptr;
    std::uint8_t moving = 0;  // the values that are the animation's; the others may be changed by anyone
    bool switched = false;    // hidden or shown by the animation

    Stance Now() const;
    void Move(std::uint8_t values);  // from now on
    void Show(const Stance& stance) const;
  };
  Part& Find(SceneObject& object);
  void Pose();

  std::vector<Part> parts_;  // all that its animations have moved
  const Animation* animation_ = nullptr;
  bool loop_ = false, done_ = false;
  double length_ = 0, time_ = 0;
  double told_ = 0;    // events up to then have been told
  double played_ = 0;  // seconds since it took over
  int plays_ = 0;
};

}  // namespace engine
