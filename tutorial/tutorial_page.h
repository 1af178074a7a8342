#pragma once
#include "engine/motion.h"
#include "ui/page_ui.h"

// A page that teaches: Nollo speaks, and points at what is meant.
class TutorialPage : public PageUI {
 public:
  Ref<Label> dec;                  // what is said
  Ref<SceneObject> NolloBox;       // the speech box with who says it
  Ref<SceneObject> ReadOn;         // its mark that a press is awaited
  float TextSpeed = 30;            // letters a second
  Ref<SceneObject> FingerTouch;    // points up at its own place
  Ref<Picture> UITargetTingImage;  // the frame around what is meant
  Ref<SceneObject> SkipPopup;
  bool bClickAction = false;  // what was to be pressed was pressed

  void OnClickActon() { bClickAction = true; }
  Routine TouchCheckTweener(Ref<Motion> typing);  // until a press finds everything said

 protected:
  bool IsTouched() const;
  virtual bool IsObeyed() const { return false; }  // by who does what is being said, and need not hear it out
  Ref<Motion> Type(const std::string& key) { return Type(key, TextSpeed); }
  Ref<Motion> Type(const std::string& key, float speed);
  Routine Say(List<std::string> keys);  // one after the other, each until it is touched away
  Routine Say(std::string key);
  Routine Lines(List<int> numbers);  // the same of the tutorial's numbered texts

  static constexpr float BesideText = 0.3f;  // of a button's size from its middle: where a finger leaves it legible

  // The size of a frame around something. It can be seen around a small one, too.
  static Vector2 Around(Vector2 size);
};
