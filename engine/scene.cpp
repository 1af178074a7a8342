#include "engine/scene.h"

#include <algorithm>

#include "engine/space.h"

namespace engine {

// ---- components ----

Ref<RunningRoutine> Component::StartRoutine(Routine routine) {
  if (!object_->Shown()) return nullptr;
  has_routines_ = true;
  return Routines::Start(std::move(routine), this);
}

void Component::StopRoutines() {
  if (std::exchange(has_routines_, false)) Routines::Stop(*this);
}

void Component::SetEnabled(bool enabled) {
  enabled_ = enabled;
  RequestRedraw();
  UpdateShown();
}

// Calls OnCreated, OnShown and OnHidden as needed. The loop is necessary since these callbacks may hide or show the
// component again.
void Component::UpdateShown() {
  const Ref<Component> self = this;
  if (object_->Shown() && !std::exchange(created_, true)) Guarded([&] { OnCreated(); });
  const auto should_be_shown = [this] { return object_->Shown() && enabled_ && !destroying_; };
  while (self && shown_ != should_be_shown()) {
    shown_ = !shown_;
    if (shown_) {
      shown_frame_ = Clock::frame;
      Steps::Add(*this);
    }
    Guarded([&] {
      if (shown_) {
        OnShown();
      } else {
        OnHidden();
      }
    });
  }
}

void Component::ShutDown() {
  if (std::exchange(destroying_, true)) return;
  StopRoutines();
  if (std::exchange(shown_, false)) Guarded([&] { OnHidden(); });
  if (created_) Guarded([&] { OnDestroyed(); });
}

std::map<std::type_index, ComponentType>& ComponentType::All() {
  static auto& all = *new std::map<std::type_index, ComponentType>;
  return all;
}

const ComponentType& ComponentType::Of(std::type_index kind) {
  if (auto found = All().find(kind); found != All().end()) return found->second;
  throw std::logic_error(std::string("no COMPONENT describes ") + kind.name());
}

const ComponentType* ComponentType::Named(std::string_view name) {
  static std::map<std::string_view, const ComponentType*> names;
  if (names.size() != All().size())
    for (const auto& [_, type] : All()) {
      const std::string_view full = type.name;
      // The JSON files that describe scene objects name the components without "engine::".
      names.emplace(full.starts_with("engine::") ? full.substr(8) : full, &type);
    }
  auto found = names.find(name);
  return found == names.end() ? nullptr : found->second;
}

// ---- the tree ----

SceneObject& SceneObject::Root() {
  static SceneObject& root = []() -> SceneObject& {
    auto& made = *new SceneObject("root");
    made.shown_ = true;
    return made;
  }();
  return root;
}

SceneObject::~SceneObject() {
  for (SceneObject* child : children_) delete child;
}

SceneObject& SceneObject::AddChild(std::string child_name) {
  auto* child = new SceneObject(std::move(child_name));
  child->parent_ = this;
  children_.push_back(child);
  child->shown_ = shown_;
  RequestRedraw();
  return *child;
}

Ref<SceneObject> SceneObject::Find(std::string_view path) const {
  const size_t slash = path.find('/');
  const std::string_view first = path.substr(0, slash);
  SceneObject* found = first == ".." ? parent_ : nullptr;
  for (size_t i = 0; i < children_.size() && !found; ++i)
    if (children_[i]->name == first) found = children_[i];
  return found && slash != path.npos ? found->Find(path.substr(slash + 1)) : Ref(found);
}

int SceneObject::SiblingIndex() const {
  return parent_ ? static_cast<int>(std::ranges::find(parent_->children_, this) - parent_->children_.begin()) : 0;
}

void SceneObject::SetSiblingIndex(int index) {
  if (!parent_) return;
  auto& siblings = parent_->children_;
  std::erase(siblings, this);
  siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
  RequestRedraw();
}

void SceneObject::Detach() {
  if (parent_) std::erase(parent_->children_, this);
  parent_ = nullptr;
  RequestRedraw();
}

void SceneObject::SetParent(SceneObject& parent, bool keep_world) {
  for (const SceneObject* above = &parent; above; above = above->parent_)
    if (above == this) throw std::logic_error(name + " can't be put below itself");
  if (is_shut_down_) return;  // an object that is being destroyed stays where it is
  const Placement placement = keep_world ? WorldPlacement(*this) : Placement();
  Detach();
  parent_ = &parent;
  parent.children_.push_back(this);
  if (keep_world) SetWorldPlacement(*this, placement);
  UpdateShown();
  if (parent.is_shut_down_) ShutDown();
}

void SceneObject::SetActive(bool active) {
  if (std::exchange(active_, active) == active) return;
  RequestRedraw();
  UpdateShown();
}

// Updates `shown_` of this object and all its descendants. After that, calls the callbacks of their components, such as
// OnShown, parents first.
void SceneObject::UpdateShown() {
  const bool shown = active_ && !destroying_ && parent_ && parent_->shown_;
  if (shown == shown_) return;
  std::vector<Ref<Component>> changed;
  SetShownOfTree(shown, changed);
  // Each Ref is checked, since stopping a routine calls its Finally callbacks, which may destroy other components.
  for (const Ref<Component>& component : changed)
    if (component && !shown) component->StopRoutines();
  for (const Ref<Component>& component : changed)
    if (component) component->UpdateShown();
}

void SceneObject::SetShownOfTree(bool shown, std::vector<Ref<Component>>& changed) {
  shown_ = shown;
  for (const auto& component : components_) changed.emplace_back(component.get());
  for (SceneObject* child : children_) {
    const bool child_shown = shown && child->active_;
    if (child->shown_ != child_shown) child->SetShownOfTree(child_shown, changed);
  }
}

void SceneObject::Destroy() {
  if (std::exchange(destroying_, true) || this == &Root()) return;
  SetActive(false);
  ShutDown();
  Detach();
  InvalidateAllRefs();
  DeleteLater(std::unique_ptr<Object>(this));
}

void SceneObject::ShutDown() {
  destroying_ = true;
  if (std::exchange(is_shut_down_, true)) return;  // already shut down together with its parent
  // The list contains plain pointers instead of Refs. If a callback destroys an ancestor of this object, Refs to the
  // components become empty, but the components must still be shut down. The pointers stay valid, since the components
  // are only freed when the frame ends.
  std::vector<Component*> components;
  for (const auto& component : components_) components.push_back(component.get());
  for (Component* component : components) component->ShutDown();
  for (SceneObject* child : std::vector(children_)) {
    const bool is_gone = child->parent_ != this;  // a callback has moved or destroyed the child
    if (!is_gone) child->ShutDown();
  }
}

void SceneObject::InvalidateAllRefs() {
  InvalidateRefs();
  for (const auto& component : components_) component->InvalidateRefs();
  for (SceneObject* child : children_) child->InvalidateAllRefs();
}

Component& SceneObject::Add(const ComponentType& type) {
  Component& made = *components_.emplace_back(type.make());
  made.object_ = this;
  made.type_ = &type;
  if (auto* rectangle = dynamic_cast<Rectangle*>(&made)) rectangle_ = rectangle;
  RequestRedraw();
  made.UpdateShown();
  return made;
}

void SceneObject::Remove(Component& component) {
  if (&component == rectangle_.get()) throw std::logic_error(name + " can't do without its rectangle");
  if (component.destroying_) return;
  component.ShutDown();
  const auto found = std::ranges::find(components_, &component, &std::unique_ptr<Component>::get);
  if (found == components_.end()) return;
  DeleteLater(std::move(*found));
  components_.erase(found);
  RequestRedraw();
}

bool SceneObject::Call(std::string_view function_name, const CallArgument& argument) {
  // `describe` calls the function if the component lists it in CALLS.
  Description function_call(function_name, &argument);
  for (SceneObject* receiver = this; receiver && !function_call.called(); receiver = receiver->parent_)
    for (size_t i = 0; i < receiver->components_.size() && !function_call.called(); ++i)
      receiver->components_[i]->type_->describe(*receiver->components_[i], function_call);
  return function_call.called();
}

// ---- steps ----

namespace {

struct StepList {
  Steps::Bit bit;
  std::vector<Component*> components;
};
std::vector<StepList>& step_lists = *new std::vector<StepList>{{Steps::Start, {}}, {Steps::Fixed, {}},
    {Steps::Frame, {}}, {Steps::Animate, {}}, {Steps::Late, {}}, {Steps::Quit, {}}, {Steps::Layout, {}}};

// Can be called for destroyed components, since their memory is only freed at the end of the frame.
bool IsDestroyed(Component& component) { return !Ref(&component); }

}  // namespace

void Steps::Add(Component& component) {
  std::uint8_t steps = component.type_->steps & ~component.listed_steps_;
  if (component.started_) steps &= ~Start;
  component.listed_steps_ |= steps;
  for (StepList& list : step_lists)
    if (steps & list.bit) list.components.push_back(&component);
}

void Steps::RunStarts() {
  std::vector<Component*>& waiting = step_lists[0].components;  // the list for Steps::Start
  while (!waiting.empty()) {
    std::vector<Ref<Component>> batch(waiting.begin(), waiting.end());  // Refs to destroyed components are empty
    for (Component* component : std::exchange(waiting, {})) component->listed_steps_ &= ~Start;
    std::erase(batch, nullptr);
    std::ranges::stable_sort(batch, {}, [](const Ref<Component>& component) { return component->start_order_; });
    for (const Ref<Component>& component : batch)
      if (component && component->shown_ && !std::exchange(component->started_, true))
        Guarded([&] { component->OnStart(); });
  }
}

void Steps::Run(Bit step, void (Component::*callback)()) {
  std::vector<Component*>& all = std::ranges::find(step_lists, step, &StepList::bit)->components;
  const size_t count = all.size();  // leaves out components that callbacks add during this loop
  for (size_t i = 0; i < count; ++i) {
    // The layout goes backwards through the list, so that children usually come before their parents. It then needs
    // fewer passes.
    Component& component = *all[step == Layout ? count - 1 - i : i];
    const bool is_called = component.shown_ || (step == Quit && !IsDestroyed(component));
    if (is_called) Guarded([&] { (component.*callback)(); });
  }
}

void Steps::DropHidden() {
  for (StepList& list : step_lists)
    std::erase_if(list.components, [&](Component* component) {
      if (component->shown_ || (list.bit == Quit && !IsDestroyed(*component))) return false;
      component->listed_steps_ &= ~list.bit;
      return true;
    });
}

}  // namespace engine
