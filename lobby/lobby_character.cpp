#include "lobby/lobby_character.h"

#include "account/card_pack_info.h"
#include "core/resource_manager.h"
#include "core/sound_manager.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/panel_holder.h"
#include "tables/item_tables.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyCharacter, Component) {
  FIELDS(FaceTouchSoundID, animator, CardPackBoxDummy, Base_Trigger, Bag_Trigger)
  OPTIONAL(Face)
  CALLS(OnClickFace, OnBeginDrag, OnDrag, OnEndDrag)
}

static constexpr const char* HoldsPack = "OnCardPack";  // animation parameter: whether the avatar holds a pack

void LobbyCharacter::OnCreated() {
  UI().lobbyCharacter = this;
  if (UI().LobbyUIPanelHolder) UI().LobbyUIPanelHolder->SetAvatarCardPack();
}

void LobbyCharacter::OnShown() {
  if (!CardPackObj || !activeGetBag) return;
  animator->SetBool(HoldsPack, true);
  animator->SetTrigger("Bag_Stand");
}

void LobbyCharacter::OnClickFace() {
  if (isMatching || isDrag) return;
  const List<std::string>& triggers = animator->GetBool(HoldsPack) ? Bag_Trigger : Base_Trigger;
  if (triggerIndex < 0 || triggerIndex >= static_cast<int>(triggers.size())) triggerIndex = 0;
  if (!triggers.empty()) animator->SetTrigger(triggers[triggerIndex++]);
  if (FaceTouchSoundID > 0) Sounds().PlaySound(FaceTouchSoundID);
}

// ---- the card pack ----

Ref<SceneObject> LobbyCharacter::FindOrCreatePack(int slot_index) {
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (slot_index < 0 || !lobby) return nullptr;
  const auto info = lobby->LobbyCardPackSlotList[slot_index]->info;
  const auto image = info && info->Id != 0 ? TBL::ITEMIMAGEDATA_TABLE::FindById(info->Id) : nullptr;
  if (!image) return nullptr;
  Ref<SceneObject>& pack = LobbyCardPackPrefabDic[image->CardPack_Lobby];
  if (!pack) pack = ResourceManager::Instance().InstantiateAtCenter(image->CardPack_Lobby, *CardPackBoxDummy);
  return pack;
}

// Puts the pack of this slot into the avatar's hands, and plays the animation `trigger`. If the slot has no pack, the
// avatar keeps the pack that it already holds.
void LobbyCharacter::TakePack(int slot_index, const char* trigger) {
  if (const Ref<SceneObject> pack = FindOrCreatePack(slot_index)) {
    if (CardPackObj && CardPackObj != pack) CardPackObj->SetActive(false);
    CardPackObj = pack;
  }
  if (!CardPackObj) {
    ReleaseCardPack();
    return;
  }
  slotIndex = slot_index;
  animator->SetBool(HoldsPack, true);
  animator->SetTrigger(trigger);
  CardPackObj->SetActive(true);
  activeGetBag = true;
}

void LobbyCharacter::StartCardPack(int slot_index) { TakePack(slot_index, "Bag_Stand"); }
void LobbyCharacter::SetCardPack(int slot_index, bool replaces_pack) {
  TakePack(slot_index, replaces_pack ? "Bag_Get02" : "Bag_Get");
}

void LobbyCharacter::ReleaseCardPack() {
  animator->SetBool(HoldsPack, false);
  animator->SetTrigger("Bag_Release");
  if (CardPackObj) CardPackObj->SetActive(false);
  CardPackObj = nullptr;
  activeGetBag = false;
}

void LobbyCharacter::SetMatchingAnimation(bool is_matching) {
  if (!animator) return;
  isMatching = is_matching;
  // If the avatar holds no pack, the trigger Bag_Release starts its normal pose.
  const char* idle_trigger = animator->GetBool(HoldsPack) ? "Bag_Stand" : "Bag_Release";
  animator->SetTrigger(is_matching ? "Search" : idle_trigger);
}

// ---- drags, which turn the pages of the lobby ----

void LobbyCharacter::OnBeginDrag(engine::PointerEvent event) {
  isDrag = true;
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  lobby->scrollRect->OnBeginDrag(event);
  lobby->OnBeginDrag(event);
}

void LobbyCharacter::OnDrag(engine::PointerEvent event) {
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  lobby->scrollRect->OnDrag(event);
  lobby->OnDrag(event);
}

void LobbyCharacter::OnEndDrag(engine::PointerEvent event) {
  isDrag = false;
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  lobby->scrollRect->OnEndDrag(event);
  lobby->OnEndDrag(event);
}
