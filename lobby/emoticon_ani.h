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
  std::string HaveAnimationName, HaveRegistryAnimationName, NotHaveAnimationName, PlayAnimationName;
  std::string GestureAnimationName;  // played in the lobby instead of PlayAnimationName; may be empty
  Ref<SceneObject> EventObject;      // receives presses
  Ref<Skeleton> skeleton;
  EmoticonAnimationState OnStartAnimationState{};  // requested before OnStart
  EmoticonPlayType CurEmoticonPlayType{};
  EmoticonAnimationState CurEmoticonAnimationState{};
  bool ShowRegistry = false;  // an emoticon in use waits with HaveRegistryAnimationName
  bool FinishPlay = false;
  int SoundID = 0;
  float LoopPlayIntervalTime = 0;  // seconds
  bool IsLoopPlay = false;
  int EmoticonID = 0;
  Action<int> ClickEventAction;
  bool EnableProcessClickEvent = false;

  void SetPlay();
  void Refresh();
  void SetStop();
  void SetRegistryWait(bool Registry);
  void SetLoopPlay(float IntervalTime);
  // In the shop, the emoticon waits for PlayInShop, and then plays again and again until SetStop. PlayInShop can be
  // called in each frame.
  void ShowInShop();
  void PlayInShop();
  void SetAnimation(EmoticonAnimationState state);
  void SetClickEventCallback(int ParameterID, Action<int> callback);
  void OnEmoticonClick();
  void HandleEvent(const std::string& event);
  bool IsFinishPlay() const { return FinishPlay; }

  void OnCreated() override;
  void OnStart() override;

 private:
  const std::string& WaitingAnimation() const;
  const std::string& PlayingAnimation() const;
  void SetAnimationOnceStarted(EmoticonAnimationState state);  // at once, or in OnStart if that is still to come
};
