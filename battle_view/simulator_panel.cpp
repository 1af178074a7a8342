#include "battle_view/simulator_panel.h"

#include <fmt/format.h>

#include "battle/grid_manager.h"
#include "battle_view/card.h"
#include "engine/device.h"

COMPONENT(SimulatorPanel, Component) {
  FIELDS(Simulator, CardPicker, Grade, Level, Standing, Cell, Cells)
  CALLS(OnClickClear)
}

void SimulatorPanel::OnStart() {
  if (std::string& results = Simulator->AutoSimulateResultSavePath; results.empty())
    results = engine::Device::data_folder;  // a series needs a folder for its results
  CardPicker->SetOptions(Simulator->m_ArrCardInfo_Name);
  const GridManager& grid = GridManager::Instance();
  for (int cell = 0; cell < grid.MaxTileCount(); ++cell) {
    SceneObject& made = engine::Instantiate(*Cell, *Cells);
    SetWorldPosition(made, grid.GetBattleZoneCellPosition(cell));
    made.Get<Button>()->Pressed.Add({this, [this, cell] { OnClickCell(cell); }});
    made.SetActive(true);
    places_.push_back({made.Get<Picture>(), made.GetInChildren<Card>()});
  }
  ShowTeams();
}

void SimulatorPanel::OnFrame() {
  Cells->SetActive(Simulator->m_listCharacterInfo.empty());
  if (Simulator->DicAutoSimulateRecordInfo.empty()) return;  // keeps the last series on the screen
  std::string standing;
  for (const AutoBattleSimulateRecord& one : Simulator->DicAutoSimulateRecordInfo)
    standing += fmt::format("{}:  {} - {}  ({})\n", one.TableID, one.RedWinCount, one.BlueWinCount, one.SimulateRound);
  Standing->text = standing;
}

void SimulatorPanel::OnClickCell(int cell) {
  const bool red = cell < std::ssize(places_) / 2;
  List<SimulateCardInfo>& team = red ? Simulator->m_RedTeamInfos : Simulator->m_BlueTeamInfos;
  bool taken = false;
  for (auto* const cards : {&Simulator->m_RedTeamInfos, &Simulator->m_BlueTeamInfos})
    taken |= std::erase_if(*cards, [cell](const SimulateCardInfo& card) { return card.m_iPositionIndex == cell; }) > 0;
  if (!taken)
    team.push_back({.m_iID = Simulator->m_ArrCardInfo_ID[CardPicker->value()],
        .m_iGrade = Grade->value() + 1,
        .m_iLevel = Level->value() + 1,
        .m_iPositionIndex = cell,
        .m_eTeamType = red ? BattleTeamType::Red : BattleTeamType::Blue});
  ShowTeams();
}

void SimulatorPanel::OnClickClear() {
  Simulator->ReLoadBattleSimulateTable();
  ShowTeams();
}

void SimulatorPanel::ShowTeams() {
  constexpr Color Free{1, 1, 1, 0.25f}, Blocked{0.1f, 0.1f, 0.2f, 0.9f};
  for (const Place& place : places_) {
    place.ground->color = Free;
    place.card->SetShown(false);
  }
  for (const auto* const cards : {&Simulator->m_RedTeamInfos, &Simulator->m_BlueTeamInfos})
    for (const SimulateCardInfo& card : *cards) {
      const Place& place = places_[card.m_iPositionIndex];
      if (card.m_iID == SimulateCardInfo::Obstacle) place.ground->color = Blocked;
      place.card->SetCard({card.m_iID, card.m_iGrade, card.m_iLevel, card.GetCardType()}, true, true);
    }
}
