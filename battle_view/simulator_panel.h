#pragma once
#include "battle_view/simulate_manager.h"
#include "engine/dropdown.h"

class Card;

// Where teams are put together for the simulator: a touched cell takes the chosen card, or gives up the one it has.
// Each side has its half of the field.
class SimulatorPanel : public Component {
 public:
  Ref<SimulateManager> Simulator;
  Ref<Dropdown> CardPicker, Grade, Level;
  Ref<Label> Standing;     // of a series
  Ref<SceneObject> Cell;   // is copied for each
  Ref<SceneObject> Cells;  // shown while nobody fights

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
