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
  if (std::string& folder = Simulator->AutoSimulateResultSavePath; folder.empty())
    folder = engine::Device::data_folder;  // a series of battles needs a folder for its results
  CardPicker->SetOptions(Simulator->m_ArrCardInfo_Name);
  const GridManager& grid = GridManager::Instance();
  for (int cell = 0; cell < grid.MaxTileCount(); ++cell) {
    SceneObject& cell_object = engine::Instantiate(*Cell, *Cells);
    SetWorldPosition(cell_object, grid.GetBattleZoneCellPosition(cell));
    cell_object.Get<Button>()->Clicked.Add({this, [this, cell] { OnClickCell(cell); }});
    cell_object.SetActive(true);
    cells_.push_back({cell_object.Get<Picture>(), cell_object.GetInChildren<Card>()});
  }
  ShowTeams();
}

void SimulatorPanel::OnFrame() {
  Cells->SetActive(Simulator->m_listCharacterInfo.empty());
  // When a series of battles ends, the simulator empties this list. The last results stay visible.
  if (Simulator->DicAutoSimulateRecordInfo.empty()) return;
  std::string results;
  for (const AutoBattleSimulateRecord& record : Simulator->DicAutoSimulateRecordInfo)
    results += fmt::format(
        "{}:  {} - {}  ({})\n", record.TableID, record.RedWinCount, record.BlueWinCount, record.SimulateRound);
  Standing->text = results;
}

void SimulatorPanel::OnClickCell(int cell) {
  const bool is_red_half = cell < std::ssize(cells_) / 2;
  List<SimulateCardInfo>& team = is_red_half ? Simulator->m_RedTeamInfos : Simulator->m_BlueTeamInfos;
  // Both teams are searched, since the data tables may place a unit in the other team's half.
  bool has_removed = false;
  for (auto* const cards : {&Simulator->m_RedTeamInfos, &Simulator->m_BlueTeamInfos})
    has_removed |=
        std::erase_if(*cards, [cell](const SimulateCardInfo& card) { return card.m_iPositionIndex == cell; }) > 0;
  if (!has_removed)
    team.push_back({.m_iID = Simulator->m_ArrCardInfo_ID[CardPicker->value()],
        .m_iGrade = Grade->value() + 1,
        .m_iLevel = Level->value() + 1,
        .m_iPositionIndex = cell,
        .m_eTeamType = is_red_half ? BattleTeamType::Red : BattleTeamType::Blue});
  ShowTeams();
}

void SimulatorPanel::OnClickClear() {
  Simulator->ReLoadBattleSimulateTable();  // despite its name, empties both teams
  ShowTeams();
}

void SimulatorPanel::ShowTeams() {
  constexpr Color FreeColor{1, 1, 1, 0.25f}, BlockedColor{0.1f, 0.1f, 0.2f, 0.9f};
  for (const CellWidgets& cell : cells_) {
    cell.background->color = FreeColor;
    cell.card->SetObjectActive(false);
  }
  for (const auto* const cards : {&Simulator->m_RedTeamInfos, &Simulator->m_BlueTeamInfos})
    for (const SimulateCardInfo& card : *cards) {
      const CellWidgets& cell = cells_[card.m_iPositionIndex];
      if (card.m_iID == SimulateCardInfo::Obstacle) {
        cell.background->color = BlockedColor;
      } else {
        cell.card->SetCard({card.m_iID, card.m_iGrade, card.m_iLevel, card.GetCardType()}, true, true);
      }
    }
}
