#pragma once
#include "battle_view/simulate_manager.h"
#include "engine/dropdown.h"

class Card;

// With this panel, a game designer chooses the cards of the simulator's two teams. Each team has one half of the field.
// A press on an empty cell places the card that is selected in CardPicker, and a press on a card removes the card.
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
