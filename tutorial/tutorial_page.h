#pragma once
#include "engine/motion.h"
#include "ui/page_ui.h"

// Base of the tutorial's pages. Nollo, a character of the game, explains things in a speech box. A finger and a frame
// show what the text is about.
class TutorialPage : public PageUI {
 public:
  Ref<Label> dec;                  // the text in the speech box
  Ref<SceneObject> NolloBox;       // the speech box and the picture of Nollo
  Ref<SceneObject> ReadOn;         // a symbol in the speech box, shown while the page waits for a press
  float TextSpeed = 30;            // letters per second
  Ref<SceneObject> FingerTouch;    // a picture of a finger that points up; the fingertip is at the object's position
  Ref<Picture> UITargetTingImage;  // the frame around what the text is about
  Ref<SceneObject> SkipPopup;
  bool bClickAction = false;  // set when the player presses what the tutorial asks for

  void OnClickActon() { bClickAction = true; }
  Routine TouchCheckTweener(Ref<Motion> typing);  // waits until the text is complete, and then for a press

 protected:
  bool IsCoveredByPopup() const;
  bool HasPressedToContinue() const;
  // Whether the player has begun to do what the text asks for. If so, the tutorial continues without a press.
  virtual bool HasStartedTask() const { return false; }
  // Shows a text in the speech box, letter by letter. Returns the motion that adds the letters.
  Ref<Motion> Type(const std::string& key) { return Type(key, TextSpeed); }
  Ref<Motion> Type(const std::string& key, float letters_per_second);
  Routine Say(List<std::string> keys);  // shows the texts one after the other, each until a press
  Routine Say(std::string key);
  Routine SayLines(List<int> numbers);  // like Say; the number 1 stands for the key "Tutorial_Info0001"

  // Distance of the fingertip from the middle of a button, as a fraction of the button's size. The finger would hide
  // the button's text if it pointed at the middle.
  static constexpr float FingerOffset = 0.3f;

  // Returns the size of the frame around an object with the given size. Frames have a minimum size, so that the player
  // notices them even around small objects.
  static Vector2 FrameSize(Vector2 object_size);
};
