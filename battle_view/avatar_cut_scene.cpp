#include "battle_view/avatar_cut_scene.h"

#include "battle_view/battle_manager.h"
#include "core/sound_manager.h"

COMPONENT(AvatarCutScene, Component) {
  OPTIONAL(AvatarCutSceneCamera)
  CALLS(OnPlaySkillEffect, OnCloseAvatarCutScene, OnPlaySound)
}

void AvatarCutScene::PlayCutScene(Action<> play_skill_event_callback, bool is_my_info) {
  OnPlayActionCallback = std::move(play_skill_event_callback);
  IsMyInfo = is_my_info;
}

void AvatarCutScene::OnPlaySkillEffect() { std::exchange(OnPlayActionCallback, nullptr)(); }

void AvatarCutScene::OnCloseAvatarCutScene() {
  if (IsMyInfo) {
    Battle().CloseMyAvatarCutScene();
  } else {
    Battle().CloseEnemyAvatarCutScene();
  }
}

void AvatarCutScene::OnPlaySound(int sound_id) { Sounds().PlaySound(sound_id); }
