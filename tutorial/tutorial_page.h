#pragma once
#include "engine/motion.h"
#include "ui/page_ui.h"

// Base of the tutorial's pages: Nollo speaks, while a finger and a frame show what the text is about.
class TutorialPage : public PageUI {
 public:
  Ref<Label> dec;                  // the spoken text
  Ref<SceneObject> NolloBox;       // the speech box, with Nollo
  Ref<SceneObject> ReadOn;         // the box's mark "press to read on"
  float TextSpeed = 30;            // letters a second
  Ref<SceneObject> FingerTouch;    // a finger that points up; its tip is at the object's position
  Ref<Picture> UITargetTingImage;  // the frame around what the text is about
  Ref<SceneObject> SkipPopup;
  bool bClickAction = false;  // the player has pressed what the tutorial asks for

  void OnClickActon() { bClickAction = true; }
  Routine TouchCheckTweener(Ref<Motion> typing);  // until a press after the text is complete

 protected:
  bool IsReadOnPressed() const;
  virtual bool HasStartedTask() const {
    return false;
  }  // the player already does what the text asks for, so the text ends
  Ref<Motion> Type(const std::string& key) { return Type(key, TextSpeed); }
  Ref<Motion> Type(const std::string& key, float speed);
  Routine Say(List<std::string> keys);  // one after the other, each until a press
  Routine Say(std::string key);
  Routine SayLines(List<int> numbers);  // says the texts "Tutorial_Info0001" and so on, by number

  // Distance of the finger from a button's middle, as a part of the button's size. Leaves the button's text legible.
  static constexpr float FingerOffset = 0.3f;

  // The size of a frame around an object of this size. Has a minimum, so that small frames can be seen, too.
  static Vector2 FrameSize(Vector2 size);
};
