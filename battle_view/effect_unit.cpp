#include "battle_view/effect_unit.h"

#include "battle_view/battle_figure.h"
#include "battle_view/particle_movement.h"
#include "core/sound_manager.h"
#include "engine/scenes.h"

COMPONENT(EffectUnit, ManagedPrefab) {
  FIELDS(NonDuration, SoundID)
  OPTIONAL(EffectObjList)
}

void EffectUnit::OnCreated() { PS = object().Get<Particles>(); }

void EffectUnit::SetActive(float t) {
  if (PS && NonDuration) {
    if (object().Shown()) {
      PS->Play();
    } else {
      SetObjectActive(true);
    }
  } else if (PS) {
    if (t > 0) {
      PS->Advance(t);
      PS->Play();
    }
    if (return_routine_) return_routine_->Stop();
    return_routine_ = StartRoutine(ReturnAfter(PS->duration - t));
  }
  if (SoundID) Sounds().PlaySound(SoundID);
}

Routine EffectUnit::ReturnAfter(float seconds) {
  co_await Seconds{seconds};
  ReturnObj();
}

void EffectUnit::OnHidden() {
  Target = nullptr;
  battleCharacter = nullptr;
}

void EffectUnit::SetPosUpdate(Ref<SceneObject> target) {
  object().SetParent(engine::Scenes::Active(), true);
  Target = target;
}

void EffectUnit::OnFrame() {
  if (Target) SetWorldPosition(object(), WorldPosition(*Target));
}

// Shows the variant of the effect that is long enough to reach from the character to its target.
void EffectUnit::ShowVariantFor(const BattleCharacter& character) {
  constexpr float ReachStep = 2.3f;  // world units; each variant reaches this much farther than the previous one
  const float distance = engine::Distance(WorldPosition(character.object()), WorldPosition(character.Target->object()));
  const auto index = static_cast<size_t>(distance / ReachStep);
  if (index >= EffectObjList.size()) return;
  for (size_t i = 0; i < EffectObjList.size(); ++i) EffectObjList[i]->SetActive(i == index);
  const Ref movement = EffectObjList[index]->Get<Effects::ParticleMovement>();
  const auto* figure = dynamic_cast<const BattleFigure*>(&character);
  if (figure && movement && movement->_AutoTargetPos != CharacterEffectData::PARTICLE_TARGET_POS::None)
    movement->InitAttractorMove(figure->GetParticleTargetPos(movement->_AutoTargetPos), /*is_auto_kill=*/false,
        /*is_arrive_kill=*/false, nullptr, nullptr);
}

void EffectUnit::SetCharacter(Ref<BattleCharacter> character, bool stops_with_character) {
  if (!character) return;
  battleCharacter = character;
  if (!EffectObjList.empty() && character->Target) ShowVariantFor(*character);
  if (!stops_with_character) return;
  if (character_check_) character_check_->Stop();
  character_check_ = StartRoutine(StopWhenCharacterCannotAct());
}

Routine EffectUnit::StopWhenCharacterCannotAct() {
  while (battleCharacter && battleCharacter->IsSkillEffectOnState()) co_await engine::NextFixedStep{};
  if (battleCharacter && PS) PS->Stop();
}
