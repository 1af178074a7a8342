#pragma once
#include "battle_view/battle_manager.h"

// A card of a team in the simulator.
struct SimulateCardInfo {
  static constexpr int Obstacle = 999;  // a card id that marks a blocked cell

  int m_iID = 0, m_iGrade = 0, m_iLevel = 0;
  int m_iGender = 0;         // 1 man, 2 woman
  int m_iPositionIndex = 0;  // index of the card's cell
  BattleTeamType m_eTeamType{};
  std::string m_strSupportList{};  // the unit's support cards: BATTLESIMULATESUPPORTDATA ids, separated by commas
  int m_iMaxHP = 0, m_iHP = 0, m_iMaxSP = 0, m_iSP = 0;
  List<int> m_SupportApply{};  // the same ids as in m_strSupportList
  // Buffs of support cards can reduce the health to this fraction, such as 0.8. 0: there is no such buff.
  float m_fApplyHPDecreaseValue = 0;

  void Initialize() { *this = {}; }
  bool IsValidInfo() const { return m_iID > 0 && m_iGrade > 0 && m_iLevel > 0; }
  E_CARDTYPE GetCardType() const;
  void UpdateCharacterTableInfo();
  // Applies the buffs of a support card to this card. If `is_debuff` is true, applies only those that reduce health. If
  // it is false, applies only those that raise health or skill points.
  // support_id: the support card's id in BATTLESIMULATESUPPORTDATA.
  void ApplySupportBuff(int support_id, bool is_debuff);
};

// Counts the results of the battles between the two teams of one row of AUTOBATTLESIMULATEDATA.
struct AutoBattleSimulateRecord {
  int TableID = 0;        // id of the row
  int SimulateRound = 0;  // number of battles
  int RedWinCount = 0, BlueWinCount = 0, DrawCount = 0;

  AutoBattleSimulateRecord() = default;
  explicit AutoBattleSimulateRecord(int table_id) : TableID(table_id) {}
  void ResetData() { *this = {}; }
  void AddRecord(BattleResultType result);
};

// The simulator, a tool for balancing the game. Two teams fight without a server, in a single battle or in a series. A
// series takes its teams from the table AUTOBATTLESIMULATEDATA, and writes the results to a file.
class SimulateManager : public BattleManager {
 public:
  List<SimulateCardInfo> m_BlueTeamInfos, m_RedTeamInfos;
  List<std::string> m_ArrCardInfo_Name;  // names of the cards that can be put into a team
  List<int> m_ArrCardInfo_ID;            // ids of these cards, in the same order
  // A series uses one row of AUTOBATTLESIMULATEDATA after the other. These are the ids of the current, the first and
  // the last row.
  int AutoSimulateID = 0, FirstAutoSimulateID = 0, LastAutoSimulateID = 0;
  int AutoSimulateCurRound = 0;              // number of the current battle within the current row, counted from 1
  int AutoSimulateMaxRound = 0;              // number of battles in the current row
  float AutoSimulateRoundLimitPlayTime = 0;  // seconds after which a battle of the series is a draw
  List<AutoBattleSimulateRecord> DicAutoSimulateRecordInfo;  // the results so far, one record for each row
  bool IsPlayAutoBattleSimulate = false;                     // a series is running
  std::string AutoSimulateResultSavePath;                    // folder for the results of a series
  int MapID = 2;
  Ref<SceneObject> CameraLooAtObject;  // becomes the parent of the map's camera, once the map is loaded
  bool IsShowCharacterInfo = false;

  int CurrentAutoSimulateID() const { return AutoSimulateID; }
  int CurrentAutoSimulateRound() const { return AutoSimulateCurRound; }
  int MaxAutoSimulateRound() const { return AutoSimulateMaxRound; }
  bool PlayAutoBattleSimulate() const { return IsPlayAutoBattleSimulate; }
  Ref<CameraShake> GetCameraShaker() const { return CameraShaker; }

  void OnCreated() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroyed() override;

  // ---- controls, for the buttons of the simulator's scene ----
  void StartSimulate();              // starts a single battle
  void StartAutoBattleSimulate();    // starts a series
  void ResetAutoBattleSimulate();    // ends the current battle and the series
  void ReLoadBattleSimulateTable();  // doesn't load anything: empties both teams and the data tables with their cards
  void LoadBattleSimulateTable() {}
  void ToggelSimulateCharacterInfo();
  void PlayMyAvatarAnimation(const std::string& param_name);
  void PlayEnemyAvatarAnimation(const std::string& param_name);
  void ResetBattleZoneCharacterGenderInfo() { SetBattleZoneCharacterGenderInfo(0, 0, 0, 0); }

  void CharacterDie(
      int die_character_id, int position_index, bool is_suicide_bombing, int soul_point, int uaid) override;
  void ProcessPVEBattleAI() override;

  void InlitializeCardInfos();
  void RefreshSimulateInfos();  // fills both teams from BATTLESIMULATEDATA
  void InitializeAutoSimulateInfo();
  void RefreshAutoSimulateInfo();  // goes to the first row of AUTOBATTLESIMULATEDATA
  void RefreshCharacterGenderInfo(const List<SimulateCardInfo>& blue, const List<SimulateCardInfo>& red);
  // Starts the next battle of the series, with the teams in row table_id of AUTOBATTLESIMULATEDATA.
  void RefreshAutoBattleSimulateCardInfo(int table_id);
  void CreateSimulateBattleCard(int character_id, const SimulateCardInfo& card, bool is_red_team);
  void AddAutoBattleSimulateRecord(int id, BattleResultType result);
  bool SaveAutoBattleSimulateRecord();  // false when the file could not be written
  void ResetSimulate();                 // ends only the current battle
  void ResetAutoBattleSimulateInfo();   // ends the series and deletes its results, but doesn't end the current battle

 private:
  void BeginBattle(const List<SimulateCardInfo>& blue, const List<SimulateCardInfo>& red);
  void PlaceTeam(List<SimulateCardInfo> cards, bool is_red);
  void ContinueSeries(BattleResultType result);
  void PlayAvatarAnimation(const std::string& name, bool is_mine);

  Ref<RunningRoutine> delayed_step_;  // the delay before a battle begins or the series continues; null if there is none
};
