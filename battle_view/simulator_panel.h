#pragma once
#include "battle_view/simulate_manager.h"
#include "engine/dropdown.h"

class Card;

// Where the simulator's teams are put together. A press on a cell places the chosen card there, or removes the card
// that is there. Each side has its half of the field.
class SimulatorPanel : public Component {
 public:
  Ref<SimulateManager> Simulator;
  Ref<Dropdown> CardPicker, Grade, Level;
  Ref<Label> Standing;     // the results of a series so far
  Ref<SceneObject> Cell;   // the original, which is copied for each cell
  Ref<SceneObject> Cells;  // shown while no fight runs

  void OnClickCell(int cell);
  void OnClickClear();

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Place {
    Ref<Picture> ground;
    Ref<Card> card;
  };
  void ShowTeams();

  List<Place> places_;
};
