#pragma once
// Keyframe animations of an object and the objects below it. The components Animator and Skeleton play them.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

// Something that happens at a certain time of an animation. If an Animator plays the animation, it calls the function
// `name`. If a Skeleton plays it, the Skeleton raises its event EventFired with `name`.
struct AnimationEvent {
  float time = 0;  // seconds from the start of the animation
  // The function that an Animator calls must belong to a component on the Animator's object or on one of its ancestors.
  // The class of this component must list the function with the macro CALLS. The function gets `text`, `number` or
  // `value`, depending on the type of its parameter.
  std::string name, text = {};
  int number = 0;
  float value = 0;
};

template <class T>
struct Keyframe {
  float time;  // seconds from the start of the animation
  T value;
};

// The keyframes of one object. They are applied to the values that the object had before it was animated. The comments
// on the members also show how a keyframe is written in JSON, such as [time, x, y, z].
struct ObjectKeyframes {
  List<Keyframe<Vector3>> position;  // added to the object's position; [time, x, y, z]
  List<Keyframe<Vector3>> rotation;  // added to its rotation; [time, x, y, z] or [time, z]
  List<Keyframe<Vector3>> scale;     // multiplied with its scale; [time, x, y, z] or [time, factor for all axes]
  List<Keyframe<Color>> color;       // multiplied with its colour; [time, r, g, b, a] or [time, a]
  List<Keyframe<bool>> active;       // whether the object is active; [time, 1] or [time, 0]
};

// An animation of an object and the objects below it. In JSON, for example:
//   {"length": 0.6, "loop": true, "parts": {"Body/Arm": {"rotation": [[0, 0], [0.3, 20], [0.6, 0]]}},
//    "events": [{"time": 0.5, "name": "OnFinishSkill"}]}
struct Animation {
  float length = 0;  // seconds; 0: ends with the last keyframe or event
  bool loop = false;
  float blend = 0;                   // seconds in which the objects' previous pose blends into this animation
  Ease ease = Ease::InOutSine;       // how a value changes from one keyframe to the next
  StringMap<ObjectKeyframes> parts;  // by the path of the object; "." is the object that plays the animation
  List<AnimationEvent> events;

  float Length() const;  // `length` or, if that is 0, the time of the last keyframe or event
};

// Sets the fields of an Animator or a Skeleton, such as `animations`, to their values in this asset. Fields that the
// asset doesn't contain stay as they are.
void ReadFieldsFromAnimationAsset(Component& component, const std::string& asset);

// Plays one animation at a time. Remembers how the objects were before they were animated: their rest pose. When
// another animation begins, the values that it does not animate return to the rest pose.
class AnimationPlayer {
 public:
  // Keeps a reference to the animation, which must exist for as long as it plays.
  void Play(SceneObject& root, const Animation& animation, bool loop, float start_time = 0);
  void Stop();          // ends the animation, and shows the rest pose
  void ShowRestPose();  // shows the rest pose; the next Advance continues the animation
  // Continues the animation by `seconds`. Calls `on_event` for each event on the way, in the order of their times.
  // Returns whether the animation has ended; an animation that loops never ends.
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
    Ref<Graphic> graphic;                        // empty if the object has no colour
    bool rest_active = true;                     // whether the object was active before it was animated
    Pose rest_pose;                              // the values that the object had before they were animated
    Pose start_pose;                             // the values that the object had when the current animation began
    const ObjectKeyframes* keyframes = nullptr;  // null if the current animation has none for this object
    // ValueBits of the values that the AnimationPlayer controls at present. It doesn't touch the object's other values,
    // so that other code can change them.
    std::uint8_t animated_values = 0;
    bool sets_active = false;  // true: the current animation has keyframes for `active`

    Pose CurrentPose() const;
    Pose PoseAt(float time, Ease ease) const;  // according to the keyframes
    // Adds these ValueBits to `animated_values`. For each bit that was not set before, copies the object's current
    // value to `rest_pose`.
    void StartAnimating(std::uint8_t values);
    void ApplyPose(const Pose& pose) const;  // changes only the values in `animated_values`
  };
  Part& FindOrAddPart(SceneObject& object);
  void AssignKeyframes(SceneObject& root, const Animation& animation);
  void UpdatePose();
  std::vector<AnimationEvent> TakeEvents(double end_time);

  std::vector<Part> parts_;  // all objects that were animated since the last Stop
  const Animation* animation_ = nullptr;
  bool loop_ = false;
  bool done_ = false;               // the animation and the blending have ended, so Advance does nothing
  double length_ = 0;               // of the animation, in seconds
  double time_ = 0;                 // the current position in the animation, in seconds
  double events_passed_until_ = 0;  // events up to this time of the animation were already passed to `on_event`
  double seconds_played_ = 0;       // seconds since Play, including all repetitions of the animation
  int animation_change_count_ = 0;  // number of calls of Play and Stop; shows whether a callback has called them
};

}  // namespace engine
