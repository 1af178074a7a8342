#include "lobby/avatar_ui.h"

#include "account/avatar_data_info.h"
#include "core/coroutine_ex.h"
#include "core/resource_manager.h"
#include "engine/format.h"
#include "tables/avatar_tables.h"
#include "tables/text_tables.h"
#include "ui/scrolling.h"

COMPONENT(AvatarCharacter, Component) { OPTIONAL(animator, Bag) }
COMPONENT(AvatarUI, PageUI) {
  FIELDS(dropdown, dropDownText, AvatarName, StoryText, CharacterPos, ObtainTransform, ObtainList, RatingIcon)
  OPTIONAL(ObtainPrefab)
  CALLS(SelectAnimation)
}
COMPONENT(AvatarDropBox, Component) {
  OPTIONAL(scroll, dropDown)
  FIELDS(SelectColor)
}

static Shared<const TBL::AVATARINFODATA> TableRow(const Shared<AvatarDataInfo>& info) {
  return info ? TBL::AVATARINFODATA_TABLE::FindById(info->AvatarID) : nullptr;
}

void AvatarUI::OnCreated() {
  static constexpr int PlaceholderCount = 36;  // DropDownMenu later replaces them with the avatar's animations
  List<std::string> options;
  for (int i = 0; i < PlaceholderCount; ++i) options.push_back(engine::Format("Ani - {0}", i));
  dropdown->SetOptions(options);
}

void AvatarUI::SetAvatarUI(Shared<AvatarDataInfo> info) {
  static constexpr float DropdownDelay = 0.1f;  // seconds
  if (CharacterInst) CharacterInst->Destroy();
  curInfo = info;
  const auto avatar = TableRow(info);
  if (!avatar) return;
  RatingIcon->sprite = avatar->AVTInfoRating;
  dropDownText->text = "";
  // DropDownMenu also plays an animation of the avatar, so it must run after the avatar has been created below.
  CoroutineEx::StartWaitThenCallback(*this, DropdownDelay, {this, [this] { DropDownMenu(); }});
  AvatarName->text = TBL::Text(avatar->AVTCardName);
  StoryText->text = TBL::Text(avatar->AVTCardStory);
  ShowWaysToObtain(avatar->AVTCardObtain);
  CharacterInst = ResourceManager::Instance().InstantiateAtCenter(avatar->AVTInfoPrefab, *CharacterPos);
  avatarCharacter = CharacterInst ? CharacterInst->GetInChildren<AvatarCharacter>() : nullptr;
  if (avatarCharacter && avatarCharacter->animator)
    for (auto& [_, animation] : avatarCharacter->animator->animations)
      animation.events.clear();  // the events call functions that an avatar only has in battles
}

void AvatarUI::ShowWaysToObtain(const List<std::string>& text_keys) {
  while (ObtainList.size() < text_keys.size()) {
    const Ref<SceneObject> row = ResourceManager::Instance().InstantiatePrefab(ObtainPrefab, ObtainTransform.get());
    ObtainList.push_back(row->GetInChildren<Label>());
  }
  for (size_t i = 0; i < ObtainList.size(); ++i) {
    ObtainList[i]->object().parent()->SetActive(i < text_keys.size());
    if (i < text_keys.size()) ObtainList[i]->text = TBL::Text(text_keys[i]);
  }
}

void AvatarUI::DropDownMenu() {
  const auto avatar = TableRow(curInfo);
  if (!avatar) return;
  List<std::string> names;
  for (const int id : avatar->AVTAnimationIDList) {
    const auto animation = TBL::AVATAR_ANIMATIONDATA_TABLE::FindById(id);
    names.push_back(animation ? TBL::Text(animation->AVTAnimationName) : "");
  }
  dropdown->SetOptions(names);
  if (!names.empty()) dropDownText->text = names.front();
  SelectAnimation(0);
}

// Plays the animation that is selected in `dropdown`, and ignores the argument.
void AvatarUI::SelectAnimation(int) {
  const auto avatar = TableRow(curInfo);
  const auto index = static_cast<size_t>(dropdown->value());
  if (!avatar || index >= avatar->AVTAnimationIDList.size() || !avatarCharacter) return;
  const auto animation = TBL::AVATAR_ANIMATIONDATA_TABLE::FindById(avatar->AVTAnimationIDList[index]);
  if (!animation) return;
  if (avatarCharacter->Bag) avatarCharacter->Bag->SetActive(animation->AVTBagAnimation);
  if (avatarCharacter->animator) avatarCharacter->animator->SetTrigger(animation->AVTAnimationTrigger);
}

void AvatarUI::OnClickClose(Action<> callback) {
  dropdown->SetQuietly(0);
  LeaveForLobby(Transition::AtOnce, nullptr, callback);
}

void AvatarDropBox::OnStart() {
  if (!scroll || !dropDown) return;
  const auto index = static_cast<size_t>(dropDown->value()) + 1;  // the first child is the template of the entries
  const auto& entries = scroll->content->object().children();
  if (index >= entries.size()) return;
  scroll->SetVerticalPosition(CenteredScrollPosition(*scroll, *entries[index]));
  if (const Ref text = entries[index]->GetInChildren<Label>()) text->color = SelectColor;
}
