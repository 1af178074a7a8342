#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class BattleCharacter;

// What a unit wants: whom it fights, where it goes, when it hits. It decides only where the fight is decided here.
class BattleAIProcess {
 public:
  Ref<BattleCharacter> m_pkBattleCharacter, m_TargetCharacter;
  float m_fAttackTotalTime = 0, m_fAttackActiveTime = 0;  // seconds of an attack, and until it hits
  float m_fCurrentAttackTime = 0;
  bool m_bDoAttack = false;       // this attack has hit
  float m_fChangeTargetTime = 0;  // seconds it has walked since it chose

  void SetActiveProcess(Ref<BattleCharacter> character, int iTableID);  // nobody: it wants nothing more
  void UpdateBattleAIProcess(float fDeltaTime, BattleResultType eResultType);
  void ProcessNextAction(bool IsMovingArriveProcess);

 private:
  void ProcessAttackAction(float fDeltaTime);
  int CalculateAttackDamage(bool& bResultCritical) const;
  void ChooseTarget();
  void Attack();
  void Approach(bool arrived);
  bool StepTo(int cell);
  void Wait();
};
