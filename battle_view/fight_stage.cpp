#include "battle_view/fight_stage.h"

#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/camera.h"
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

RECORD(FightStage::Stone, avatar, place)
RECORD(FightStage::Player, figure, column, row, side, health, grade)
RECORD(FightStage::Cue, time, who, does, whom, column, row, amount, critical, effect, anchor, shot)
COMPONENT(FightStage, Component) {
  FIELDS(screen, platform, stones, players, cues, death)
  CALLS(DeathEffect)
}

using engine::WorldPosition;

static constexpr float Cell = 3.82f, Contact = 0.45f;  // when blows land and shots leave, in seconds

static Vector3 Place(float column, float row) { return {(column - 2) * Cell, 0, (row - 3.5f) * Cell}; }

static SceneObject& Make(const std::string& path, SceneObject& parent) {
  const engine::AssetRef found = engine::FindAsset(path, engine::AssetKind::Template);
  if (!found) throw std::runtime_error(path + " is missing");
  return found->AsTemplate().Instantiate(parent);
}

static void Face(SceneObject& unit, const Vector3& point) {
  const Vector3 way = point - *unit.position;
  unit.rotation = Vector3{0, std::atan2(way.x, way.z) * 57.29578f, 0};
}

static void ShowOnly(SceneObject& of, std::string_view name) {
  for (SceneObject* child : of.children()) child->SetActive(child->name == name);
}

FightStage::Actor& FightStage::Find(const std::string& name) {
  const auto found = std::ranges::find(actors_, name, &Actor::name);
  return found != actors_.end() ? *found : throw std::runtime_error("nobody is called " + name);
}

void FightStage::OnStart() {
  began_ = engine::Clock::now;
  const SceneObject& area = *Make(screen, object()).Find("Panel/SafeArea");
  bars = area.Find("HUD_root"), numbers = area.Find("HUD_Test_root");
  for (const Stone& stone : stones) {
    Make(platform, object()).position = stone.place;
    SceneObject& avatar = Make(stone.avatar, object());
    avatar.position = stone.place;
    avatar.rotation = Vector3{0, stone.place.z < 0 ? 90.f : -90.f, 0};
  }
  for (const Player& player : players) Enter(player);
}

void FightStage::Enter(const Player& player) {
  SceneObject& unit = Make(player.figure, object());
  unit.position = Place(player.column, player.row);
  unit.rotation = Vector3{0, player.side == "Enemy" ? 180.f : 0.f, 0};
  ShowOnly(*unit.Find("Stand"), player.side);
  Actor actor{
      unit.name, player.side, &unit, nullptr, unit.GetInChildren<engine::Figure>(), unit.GetInChildren<Animator>()};
  actor.health = actor.trail = player.health;
  actor.bar = &Make("UI/HUD", *bars);
  ShowOnly(*actor.bar->Find("Bars"), player.side);
  ShowOnly(*actor.bar->Find("Grade"), std::to_string(player.grade));
  actors_.push_back(actor);
}

void FightStage::OnFrame() {
  for (const double now = engine::Clock::now - began_; next_ < cues.size() && cues[next_].time <= now;)
    Do(cues[next_++]);
}

void FightStage::Do(const Cue& cue) {
  Actor& actor = Find(cue.who);
  if (cue.column >= 0) return Walk(actor, cue);
  if (!cue.whom.empty() && cue.whom != cue.who) Face(*actor.unit, *Find(cue.whom).unit->position);
  if (!cue.does.empty()) actor.animator->SetTrigger(cue.does);
  StartRoutine(Act(cue));
}

void FightStage::Walk(Actor& actor, const Cue& cue) {
  const Vector3 goal = Place(cue.column, cue.row), way = goal - *actor.unit->position;
  Face(*actor.unit, goal);
  actor.animator->SetTrigger("FOLLOW");
  const Ref<Animator> animator = actor.animator;
  engine::Motion::To(*actor.unit, &SceneObject::position, goal, engine::Length(way) / Cell * 0.5f)
      .Eased(engine::Ease::Linear)
      .OnComplete = {animator, [animator] { animator->SetTrigger("IDLE"); }};
}

Routine FightStage::Act(Cue cue) {
  if (!cue.does.empty() && !cue.whom.empty()) co_await Seconds{cue.does == "SKILL" ? 0.62f : Contact};
  if (!cue.shot.empty()) co_await Fly(cue);
  Hit(cue);
}

Routine FightStage::Fly(Cue cue) {
  const Ref<SceneObject> muzzle = Find(cue.who).unit->Find("Anchors/Muzzle"),
                         goal = Find(cue.whom).unit->Find("Anchors/FX_Hit");
  const Ref<SceneObject> shot = &Make(cue.shot, object());
  const Vector3 from = WorldPosition(*muzzle);
  SetWorldPosition(*shot, from);
  engine::LookAt(*shot, WorldPosition(*goal));
  engine::Motion::To(*shot, WorldPosition, engine::SetWorldPosition, WorldPosition(*goal),
      engine::Distance(from, WorldPosition(*goal)) / 22)
      .Eased(engine::Ease::Linear);
  co_await Seconds{engine::Distance(from, WorldPosition(*goal)) / 22};
  shot->Destroy();
}

void FightStage::Hit(const Cue& cue) {
  Actor& actor = Find(cue.whom.empty() ? cue.who : cue.whom);
  if (!cue.effect.empty()) Make(cue.effect, *actor.unit->Find("Anchors/" + cue.anchor));
  if (!cue.amount) return;
  actor.health = std::clamp(actor.health - static_cast<float>(cue.amount) / 1200, 0.f, 1.f);
  if (cue.amount > 0) {
    actor.figure->flash = 0.7f;
    engine::Motion::To(*actor.figure, &engine::Figure::flash, 0, 0.3f);
  }
  ShowNumber(actor, cue);
  if (actor.health > 0) return;
  actor.animator->SetTrigger("DIE");
  actor.bar->SetActive(false);
}

void FightStage::DeathEffect() {
  for (const Actor& actor : actors_)
    if (actor.health <= 0 && !actor.unit->Find("Anchors/FX_Hit/Death"))
      Make(death, *actor.unit->Find("Anchors/FX_Hit"));
}

void FightStage::ShowNumber(const Actor& actor, const Cue& cue) {
  SceneObject& number = Make("UI/HUD_TEXT", *numbers);
  auto* label = number.GetInChildren<Label>();
  const bool heals = cue.amount < 0, mine = actor.side != "Enemy";
  label->text = heals ? fmt::format("+{}", -cue.amount) : std::to_string(cue.amount);
  label->color = heals          ? Color{0.62f, 1, 0.5f, 1}
                 : cue.critical ? Color{1, 0.85f, 0.3f, 1}
                 : mine         ? Color{1, 0.62f, 0.55f, 1}
                                : Color{1, 1, 1, 1};
  label->fontSize = cue.critical ? 80.f : heals ? 54.f : 60.f;
  if (SceneObject* mark = number.Find("Body/Critical")) mark->SetActive(cue.critical);
  const auto* canvas = numbers->GetInParent<Canvas>();
  const Vector2 at = canvas->ToLocal(
      *numbers, Camera::Main()->ToScreen(WorldPosition(*actor.unit->Find(mine ? "Anchors/FX_Hit" : "Anchors/HUD"))));
  number.position = Vector3{at.x, mine ? at.y : at.y + 30, 0};
  static constexpr const char* Ways[] = {"Up", "Left", "Right"};  // so that many at once don't hide each other
  number.GetInChildren<Animator>()->Play(Ways[shown_numbers_++ % 3]);
}

void FightStage::OnLateFrame() {
  for (Actor& actor : actors_) {
    if (!actor.bar->active()) continue;
    const Vector2 at = bars->GetInParent<Canvas>()->ToLocal(
        *bars, Camera::Main()->ToScreen(WorldPosition(*actor.unit->Find("Anchors/HUD"))));
    actor.bar->position = Vector3{at.x, at.y + 50, 0};
    actor.trail = std::max(actor.health, actor.trail - engine::Clock::delta * 0.5f);
    actor.bar->Find("Trail")->Get<Picture>()->fill = actor.trail;
    for (SceneObject* bar : actor.bar->Find("Bars")->children()) bar->Get<Picture>()->fill = actor.health;
  }
}
