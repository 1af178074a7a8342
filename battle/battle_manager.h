#pragma once
#include <deque>
#include <map>

#include "engine/engine.h"
#include "protocol/enums.h"

class BattleCharacter;
namespace NetworkVeltrane {
class Packet;
struct CharacterInfo;
struct S2C_Battle_Zone_Create_Character;
}  // namespace NetworkVeltrane

enum class AttackCheckType { AttackEnable, AttackDisable, Wait };

// Runs a battle. It belongs to the battle's scene.
class BattleManager : public Component {
 public:
  int MyAvatarID = 0, UserAvatarID = 0;

  // Names of pooled effects.
  std::string SoulPointEffectName, SoulPointHitEffectName, SoulAttackEffectName, SoulAttackHitEffectName,
      BattleRoundSoulAttackEffectName;
  std::string CardReloadEffectName, ChainLightningProjectTileEffectName;
  std::string MyAvatarSoulChargeEffectName, EnemyAvatarSoulChargeEffectName, MyAvatarFullSoulChargeEffectName,
      EnemyAvatarFullSoulChargeEffectName;
  std::map<int, std::string> m_SupportEffectName, m_UtilEffectName;  // by card id

  BattleGameState m_eCurrentBattleState{};
  List<Ref<BattleCharacter>> m_listCharacterInfo;
  float fBattlePlayTime = 0;       // seconds of the fight
  float BattleRoundLimitTime = 0;  // 0: none
  bool m_bEnablePVEAIProcess = false;

  static BattleManager& Instance();     // the scene's, or one made there
  static Ref<BattleManager> Current();  // none outside a battle: its late messages are dropped

  // What rules ask for. None follows from another: the tutorial is judged here and is no maze.
  static bool IsMaze();
  bool IsJudge() const { return m_bEnablePVEAIProcess; }  // this client decides the fight
  static bool IsTutorial();

  void OnFixedStep() override;

  // ---- units ----
  void RecvCreateCharacter(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& RecvData);
  Ref<BattleCharacter> CreateCharacter(int characterID, int cardID, int cardGrade, int cardLevel);
  Ref<BattleCharacter> GetCharacter(int characterID) const;
  virtual void CharacterDie(int characterID, int cellIndex, int soulPoint, int uaid);

  // ---- the server's fight (net/packet_handler_fight.cpp) ----
  // An event that waits for its fixed step. When it gives false, those behind it wait for the next one.
  void AddBattleCommandPacket(std::function<bool()> event) {
    m_ConQueueBattleCommandPacket.push_back(std::move(event));
  }
  void ProcessBattleCommandPacket();

  // ---- the fight that is decided here (battle_manager_fight.cpp) ----
  Action<const NetworkVeltrane::Packet&> OnTold;  // hears all that a server would stream of it
  virtual void ProcessPVEBattleAI();
  BattleResultType CheckBattleRoundResult() const;
  AttackCheckType CheckAttackEnable(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target) const;
  Ref<BattleCharacter> FindEnemyCharacter(Ref<BattleCharacter> Character) const;

 protected:
  BattleResultType ProcessFight(float step);  // one step of all units

 private:
  std::deque<std::function<bool()>> m_ConQueueBattleCommandPacket;

  static inline Ref<BattleManager> instance;
};

// Fills the pools with one of each thing that the battle will need, while the loading screen is up.
void PreloadBattle();
