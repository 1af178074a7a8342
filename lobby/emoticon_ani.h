#pragma once
#include "account/emoticon_data_info.h"
#include "engine/engine.h"
#include "engine/skeleton.h"

enum class EmoticonPlayType { None, Lobby, InGame, Shop };
enum class EmoticonAnimationState { None, Wait, Play };

// An emoticon. CurEmoticonPlayType says where it is shown, which decides which animations it uses.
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
  bool ShowRegistry = false;
  bool FinishPlay = false;
  int SoundID = 0;
  float LoopPlayIntervalTime = 0;
  bool IsLoopPlay = false;
  int EmoticonID = 0;
  Action<int> ClickEventAction;
  bool EnableProcessClickEvent = false;

  void SetPlay();
  void Refresh();
  void SetStop();
  void SetRegistryWait(bool Registry);
  void SetLoopPlay(float IntervalTime);
  // In the shop it waits until PlayInShop, which can be called in each frame, and then plays in a loop until SetStop.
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
  void Request(EmoticonAnimationState state);
};
