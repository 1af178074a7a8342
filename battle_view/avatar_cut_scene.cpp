#include "battle_view/avatar_cut_scene.h"

#include "battle_view/battle_manager.h"
#include "core/sound_manager.h"

COMPONENT(AvatarCutScene, Component) {
  OPTIONAL(AvatarCutSceneCamera)
  CALLS(OnPlaySkillEffect, OnCloseAvatarCutScene, OnPlaySound)
}

void AvatarCutScene::PlayCutScene(Action<> PlaySkillEventCallback, bool MyInfo) {
  OnPlayActionCallback = std::move(PlaySkillEventCallback);
  IsMyInfo = MyInfo;
}

void AvatarCutScene::OnPlaySkillEffect() { std::exchange(OnPlayActionCallback, nullptr)(); }

void AvatarCutScene::OnCloseAvatarCutScene() {
  if (IsMyInfo) {
    Battle().CloseMyAvatarCutScene();
  } else {
    Battle().CloseEnemyAvatarCutScene();
  }
}

void AvatarCutScene::OnPlaySound(int SoundID) { Sounds().PlaySound(SoundID); }
