#pragma once
// The scene that the program opens until the game has its own: a card is made with every kind of widget.
#include "engine/engine.h"
#include "engine/widgets.h"

class CardWorkshop : public Component {
 public:
  Ref<SceneObject> card, choice;  // the latter is copied for each figure
  Ref<Picture> scenery, back, figure, frame, cover;
  Ref<Label> title, level, count;
  Ref<Canvas> canvas;
  List<std::string> figures, backs, frames, sceneries;

  void OnStart() override;
  void OnFrame() override;

  void OnFigure(int index);
  void OnRating(int index);
  void OnName(std::string name);
  void OnLevel(int value);
  void OnScenery(int index);
  void OnShine(bool on);
  void OnTurn(engine::PointerEvent event);  // while the card is dragged
  void OnLetGo();
  void OnClickAnother();
  void OnClickDone();
  void OnClickClose();

 private:
  Routine Finish();
  int figure_ = 0, done_ = 0;
  bool finishing_ = false;
};
