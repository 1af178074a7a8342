#pragma once
#include "account/emoticon_data_info.h"
#include "engine/engine.h"
#include "engine/skeleton.h"

enum class EmoticonPlayType { None, Lobby, InGame, Shop };
enum class EmoticonAnimationState { None, Wait, Play };

// An emoticon, wherever it is shown: what it is for decides which animations it uses.
class EmoticonAni : public Component {
 public:
  Shared<EmoticonDataInfo> info;  // for the lobby
  std::string HaveAnimationName, HaveRegistryAnimationName, NotHaveAnimationName, PlayAnimationName;
  std::string GestureAnimationName;  // its play where it stands before and after, if that is another one
  Ref<SceneObject> EventObject;      // catches presses
  Ref<Skeleton> skeleton;
  EmoticonAnimationState OnStartAnimationState{};  // asked for before it had started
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
  void ShowInShop();  // where it plays again and again, as long as somebody asks for it in each frame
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
