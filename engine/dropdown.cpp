#include "engine/dropdown.h"

#include "engine/layout.h"
#include "engine/scroll_view.h"

COMPONENT(engine::Dropdown, engine::Control) {
  FIELDS(caption, options, calls)
  description.Field("value", self.value_);
  OPTIONAL(list, item)
}

namespace engine {

void Dropdown::Set(int value) {
  const int previous = value_;
  SetQuietly(value);
  if (value_ == previous) return;
  Guarded([&] { calls.Call(object(), {.number = value_}); });
  Changed(value_);
}

void Dropdown::SetQuietly(int value) {
  value_ = std::clamp(value, 0, std::max(static_cast<int>(options.size()) - 1, 0));
  UpdateCaption();
}

void Dropdown::SetOptions(List<std::string> texts) {
  options = std::move(texts);
  SetQuietly(value_);
}

void Dropdown::UpdateCaption() {
  if (caption) caption->text = options.empty() ? "" : options[value_];
}

void Dropdown::OnShown() {
  if (list) list->SetActive(false);
  if (item) item->SetObjectActive(false);
  SetQuietly(value_);
}

void Dropdown::OnClick(const PointerEvent&) {
  if (interactable) Open();
}

// Finds the object in `copy` that corresponds to `part` in `original`.
static SceneObject& FindInCopy(const SceneObject& original, SceneObject& copy, const SceneObject& part) {
  if (&part == &original) return copy;
  if (!part.parent()) throw std::logic_error(original.name + " has lost its item");
  return *FindInCopy(original, copy, *part.parent()).children().at(static_cast<size_t>(part.SiblingIndex()));
}

// Adds an item for each option to `new_list`, which is a copy of `list`.
void Dropdown::AddItems(SceneObject& new_list) {
  const SceneObject& hidden_item = FindInCopy(*list, new_list, item->object());
  for (size_t i = 0; i < options.size(); ++i) {
    SceneObject& new_item = Instantiate(hidden_item, *hidden_item.parent());
    if (const Ref label = new_item.GetInChildren<Label>()) label->text = options[i];
    const Ref<Toggle> toggle = new_item.Get<Toggle>();
    toggle->SetQuietly(static_cast<int>(i) == value_);
    toggle->Changed.Add({this, [this, i](bool) {
      Close();
      Set(static_cast<int>(i));
    }});
    new_item.SetActive(true);
  }
}

void Dropdown::Open() {
  if (open_list_) return;
  if (!list || !item) MakePlainList();
  SceneObject* outermost_canvas = &object();
  for (SceneObject* ancestor = outermost_canvas; ancestor; ancestor = ancestor->parent())
    if (ancestor->Get<Canvas>()) outermost_canvas = ancestor;

  SceneObject& new_list = Instantiate(*list, *list->parent());
  AddItems(new_list);

  SceneObject& cover = AddPart(*outermost_canvas, "Cover");
  AddPicture(cover, {0, 0, 0, 0});
  cover.Add<Button>().Clicked.Add({this, [this] { Close(); }});
  cover_ = &cover;
  const Rect area = list->rectangle()->rect();
  new_list.SetParent(*outermost_canvas, /*keep_world=*/true);
  new_list.rectangle()->SetSize({area.width, area.height});
  SetWorldPosition(new_list, WorldPosition(*list));
  open_list_ = &new_list;
  new_list.SetActive(true);
  Arrange(new_list);
}

void Dropdown::Close() {
  if (cover_) cover_->Destroy();
  if (open_list_) open_list_->Destroy();
}

// ---- the default look ----

void Dropdown::MakePlainList() {
  constexpr float ItemHeight = 80, VisibleItems = 5;
  SceneObject& new_list = AddPart(object(), "List", {0, 0}, {1, 0});
  new_list.SetActive(false);
  new_list.rectangle()->pivot = Vector2{0.5f, 1};
  new_list.rectangle()->sizeDelta = Vector2{0, ItemHeight * VisibleItems};
  auto& view = new_list.Add<ScrollView>();
  view.content = AddPart(new_list, "Content").rectangle();
  view.ApplyDefaultLook("");
  SceneObject& new_item = AddPart(view.content->object(), "Item");
  new_item.SetActive(false);
  new_item.rectangle()->anchorMin = Vector2{0, 1};
  new_item.rectangle()->sizeDelta = Vector2{0, ItemHeight};
  auto& toggle = new_item.Add<Toggle>();
  toggle.ApplyDefaultLook("");
  list = &new_list;
  item = &toggle;
}

void Dropdown::ApplyDefaultLook(const std::string&) {
  AddPicture(object(), {0.2f, 0.24f, 0.3f, 1});
  caption->object().position = Vector3();
  caption->object().rectangle()->FillParent();
}

}  // namespace engine
