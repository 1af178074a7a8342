#include "app/card_workshop.h"

#include "engine/device.h"
#include "engine/motion.h"
#include "engine/random.h"

COMPONENT(CardWorkshop, Component) {
  FIELDS(card, choice, scenery, back, figure, frame, cover, title, level, count, canvas, figures, backs, frames,
         sceneries)
  CALLS(OnFigure, OnRating, OnName, OnLevel, OnScenery, OnShine, OnTurn, OnLetGo, OnClickAnother, OnClickDone,
        OnClickClose)
}

void CardWorkshop::OnStart() {
  for (size_t i = 0; i < figures.size(); ++i) {
    SceneObject& made = Instantiate(*choice, *choice->parent());
    made.Find("Figure")->Get<Picture>()->sprite = figures[i];
    made.Get<Button>()->calls = "OnFigure(" + std::to_string(i) + ")";
    made.SetActive(true);
  }
  OnFigure(0);
}

// Upright screens are filled by width, broad ones by height.
void CardWorkshop::OnFrame() {
  const auto [width, height] = engine::Device::screen;
  canvas->match = height > width * 1.6f ? 0.f : 1.f;
}

void CardWorkshop::OnFigure(int index) {
  figure_ = index;
  figure->sprite = figures[static_cast<size_t>(index)];
  card->scale = Vector3{0.9f, 0.9f, 1};
  Motion::To(*card, &SceneObject::scale, {1, 1, 1}, 0.3f).Eased(Ease::OutBack);
}

void CardWorkshop::OnRating(int index) {
  back->sprite = backs[static_cast<size_t>(index)];
  frame->sprite = frames[static_cast<size_t>(index)];
}

void CardWorkshop::OnName(std::string name) { title->text = name.empty() ? "이름 없음" : name; }
void CardWorkshop::OnLevel(int value) { level->text = "레벨 <b>" + std::to_string(value) + "</b>"; }
void CardWorkshop::OnScenery(int index) { scenery->sprite = sceneries[static_cast<size_t>(index)]; }
void CardWorkshop::OnShine(bool on) { figure->SetMaterial("_GlowIntensity", on ? 0.4f : 0); }

void CardWorkshop::OnTurn(engine::PointerEvent event) {
  const Vector2 way = (event.position - event.pressed) * (1 / engine::Device::screen.x);
  card->rotation = Vector3{std::clamp(way.y * 90, -50.f, 50.f), std::clamp(way.x * -90, -50.f, 50.f), 0};
}

void CardWorkshop::OnLetGo() { Motion::To(*card, &SceneObject::rotation, {0, 0, 0}, 0.5f).Eased(Ease::OutBack); }

void CardWorkshop::OnClickAnother() {
  const int count = static_cast<int>(figures.size());
  OnFigure((figure_ + engine::Random::Range(1, count)) % count);
}

void CardWorkshop::OnClickDone() {
  if (!finishing_) StartRoutine(Finish());
}

// What was on the screen dissolves, and the next card is there already.
Routine CardWorkshop::Finish() {
  finishing_ = true;
  engine::Finally done{
      {this, [this] { finishing_ = false, cover->object().SetActive(false), engine::ForgetSprite(cover->sprite); }}};
  co_await engine::EndOfFrame{};
  cover->sprite = engine::CaptureScreen();
  cover->object().SetActive(true);
  count->text = "완성한 카드 <color=#FFD84D>" + std::to_string(++done_) + "</color>장";
  OnClickAnother();
  auto& dissolve = *cover->object().Get<Dissolve>();
  dissolve.factor = 0.f;
  Motion::To(dissolve, &Dissolve::factor, 1, 1).Eased(Ease::Linear);
  co_await Seconds{1};
}

void CardWorkshop::OnClickClose() { engine::Device::Quit(); }
