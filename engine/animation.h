#pragma once
// Keyframe animations of an object and the objects below it.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

// When an animation reaches `time`, an Animator calls the operation `name` (a member function that a component lists in
// its CALLS) and passes text, number and value as its argument. A Skeleton raises EventFired with the name instead.
struct AnimationEvent {
  float time = 0;  // seconds from the start of the animation
  std::string name, text = {};
  int number = 0;
  float value = 0;
};

template <class T>
struct Keyframe {
  float time;  // seconds from the start of the animation
  T value;
};

// The keyframes of one object. In JSON, each keyframe is a list: its time, then x, y, z or r, g, b, a, or 1 or 0 for
// `active`. A rotation may be given by z alone, a scale by one factor for all axes, a colour by its alpha.
// Positions and rotations are added to the object's values from before the animation, normally those of its template.
// Scales and colours are multiplied with them.
struct ObjectKeyframes {
  List<Keyframe<Vector3>> position, rotation, scale;
  List<Keyframe<Color>> color;
  List<Keyframe<bool>> active;
};

//   {"length": 0.6, "loop": true, "parts": {"Body/Arm": {"rotation": [[0, 0], [0.3, 20], [0.6, 0]]}},
//    "events": [{"time": 0.5, "name": "OnFinishSkill"}]}
struct Animation {
  float length = 0;  // seconds; 0: up to the last keyframe or event
  bool loop = false;
  float blend = 0;                   // seconds of the transition from the previous pose
  Ease ease = Ease::InOutSine;       // between two keyframes
  StringMap<ObjectKeyframes> parts;  // by the paths of the objects; "." is the object that plays the animation
  List<AnimationEvent> events;

  float Length() const;  // calculated if `length` is 0
};

// Reads the fields of an Animator or a Skeleton from an animation asset. Fields that the asset lacks keep their values.
void ReadAnimations(Component& component, const std::string& asset);

// Plays one animation at a time. Values for which it has no keyframes return to the rest pose: to what they were before
// they were animated, normally as in the template.
class AnimationPlayer {
 public:
  // Keeps a reference to the animation, which must exist for as long as it plays.
  void Play(SceneObject& root, const Animation& animation, bool loop, float start_time = 0);
  void Stop();          // ends the animation, and shows the rest pose
  void ShowRestPose();  // shows the rest pose until the next Advance, which continues the animation
  // Calls `on_event` for each event that the animation passes, in the order of their times. Returns whether the
  // animation has ended; an animation that loops never ends.
  bool Advance(float seconds, Callback<const AnimationEvent&> on_event);

 private:
  struct Pose {  // of one object
    Vector3 position, rotation, scale{1, 1, 1};
    Color color;
  };
  enum ValueBit : std::uint8_t { PositionBit = 1, RotationBit = 2, ScaleBit = 4, ColorBit = 8 };
  static std::uint8_t ValuesWithKeyframes(const ObjectKeyframes* keyframes);
  struct Part {
    Ref<SceneObject> object;
    Ref<Graphic> graphic;  // empty if the object has no colour
    bool rest_active = true;
    Pose rest;
    Pose previous;                               // the object's pose when the current animation began
    const ObjectKeyframes* keyframes = nullptr;  // null if the current animation has none for this object
    std::uint8_t animated = 0;  // a ValueBit for each value that is animated; other code may change the other values
    bool sets_active = false;   // whether the current animation shows and hides the object

    Pose CurrentPose() const;
    Pose PoseAt(float time, Ease ease) const;  // according to the keyframes
    void AddAnimated(std::uint8_t values);     // also stores their current values in `rest`
    void SetAnimated(const Pose& pose) const;  // sets only the values in `animated`
  };
  Part& FindOrAddPart(SceneObject& object);
  void UpdatePose();
  std::vector<AnimationEvent> TakeEvents(double end_time);

  std::vector<Part> parts_;  // all objects that were animated since the last Stop
  const Animation* animation_ = nullptr;
  bool loop_ = false;
  bool done_ = false;  // the animation and the transition to it have ended, so the pose stays the same
  double length_ = 0, time_ = 0;
  double events_passed_until_ = 0;  // `on_event` was called for events up to this time
  double played_ = 0;               // seconds since Play
  int play_count_ = 0;              // counts the calls of Play and Stop, to detect those by callbacks
};

}  // namespace engine
