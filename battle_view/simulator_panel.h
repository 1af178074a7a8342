#pragma once
#include "battle_view/simulate_manager.h"
#include "engine/dropdown.h"

class Card;

// Buttons and lists with which a game designer puts the simulator's teams together. A press on an empty cell places the
// chosen card there, and a press on a card removes it. Each team has its half of the field.
class SimulatorPanel : public Component {
 public:
  Ref<SimulateManager> Simulator;
  Ref<Dropdown> CardPicker, Grade, Level;
  Ref<Label> Standing;     // the results so far of a series of battles
  Ref<SceneObject> Cell;   // a hidden button, which is copied for each cell
  Ref<SceneObject> Cells;  // parent of the copies; hidden while units are on the field

  void OnClickCell(int cell);
  void OnClickClear();

  void OnStart() override;
  void OnFrame() override;

 private:
  struct CellWidgets {
    Ref<Picture> background;
    Ref<Card> card;
  };
  void ShowTeams();

  List<CellWidgets> cells_;
};
