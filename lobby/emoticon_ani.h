#pragma once
#include "account/emoticon_data_info.h"
#include "engine/engine.h"
#include "engine/skeleton.h"

enum class EmoticonPlayType { None, Lobby, InGame, Shop };
enum class EmoticonAnimationState { None, Wait, Play };

// An animated emoticon. Its animations depend on the place where it is shown (CurEmoticonPlayType).
class EmoticonAni : public Component {
 public:
  Shared<EmoticonDataInfo> info;  // only needed in the lobby
  // Names of the skeleton's animations.
  std::string HaveAnimationName;          // idle animation, if the player has the emoticon
  std::string HaveRegistryAnimationName;  // idle animation, if the player has chosen the emoticon for battles
  std::string NotHaveAnimationName;       // idle animation, if the player doesn't have the emoticon
  std::string PlayAnimationName;
  std::string GestureAnimationName;  // played in the lobby instead of PlayAnimationName; may be empty
  Ref<SceneObject> EventObject;      // receives presses
  Ref<Skeleton> skeleton;
  EmoticonAnimationState OnStartAnimationState{};  // the state that was requested before OnStart, which then sets it
  EmoticonPlayType CurEmoticonPlayType{};
  EmoticonAnimationState CurEmoticonAnimationState{};
  bool ShowRegistry = false;  // whether an emoticon that is chosen for battles uses HaveRegistryAnimationName
  bool FinishPlay = false;    // whether the animation has been played to its end
  int SoundID = 0;
  float LoopPlayIntervalTime = 0;  // seconds
  bool IsLoopPlay = false;
  int EmoticonID = 0;
  Action<int> ClickEventAction;
  bool EnableProcessClickEvent = false;  // whether the emoticon reacts to presses

  void SetPlay();
  void Refresh();
  void SetStop();
  void SetRegistryWait(bool shown_as_used);  // sets ShowRegistry, and plays the idle animation
  void SetLoopPlay(float interval);          // plays the emoticon again and again, with pauses of `interval` seconds
  void ShowInShop();                         // prepares the emoticon for the shop, and plays its idle animation
  void PlayInShop();  // plays the emoticon again and again until SetStop is called; does nothing if it already plays
  void SetAnimation(EmoticonAnimationState state);
  void SetClickEventCallback(int emoticon_id, Action<int> callback);  // a press calls `callback` with this id
  void OnEmoticonClick();
  void HandleEvent(const std::string& event);
  bool IsFinishPlay() const { return FinishPlay; }

  void OnCreated() override;
  void OnStart() override;

 private:
  const std::string& IdleAnimation() const;
  const std::string& PlayingAnimation() const;
  void SetAnimationNowOrInOnStart(EmoticonAnimationState state);
};
