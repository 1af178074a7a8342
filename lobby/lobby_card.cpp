#include "lobby/lobby_card.h"

#include "account/card_data_info.h"
#include "engine/format.h"
#include "lobby/lobby_deck_info.h"
#include "ui/ui_manager.h"

COMPONENT(DeckItem, Component) { FIELDS(BG, SelectObjPos, button) }
COMPONENT(LobbyCard, DeckItem) {
  FIELDS(card, CardLevelText, CharacterName, CardCountGauge, CardCountGaugeComplete, CardCountText, GaugeButton,
      InfoBar, Cover, UseDeckCard, UpgradeIcon)
  OPTIONAL(NewMark)
}

static LobbyDeckInfo& DeckEditor() { return *UI().lobbyDeckInfo; }

// ---- dragging ----

void DeckItem::OnBeginDrag(const engine::PointerEvent& event) {
  IsDragging = true;
  if (!PossibleDrag) {
    DeckEditor().Scroll(&DragTarget::OnBeginDrag, event);
    return;
  }
  BG->touchable = false;  // so that the pointer finds the slot under the item
  object().SetParent(DeckEditor().object(), /*keep_world=*/true);
}

void DeckItem::OnDrag(const engine::PointerEvent& event) {
  if (IsScrolling()) {
    DeckEditor().Scroll(&DragTarget::OnDrag, event);
    return;
  }
  if (!PossibleDrag) return;  // the drag was cancelled, for example with the Escape key
  const Vector2 position = object().GetInParent<Canvas>()->ToLocal(DeckEditor().object(), event.position);
  object().rectangle()->SetLocalPosition({position.x, position.y, 0});
}

void DeckItem::OnEndDrag(const engine::PointerEvent& event) {
  const engine::Finally done{{this, [this] { IsDragging = false; }}};
  if (IsScrolling()) {
    DeckEditor().Scroll(&DragTarget::OnEndDrag, event);
    return;
  }
  BG->touchable = true;
  OnDropped();
}

// ---- a card ----

void LobbyCard::SetCard(Shared<CardDataInfo> card_data) {
  if (!card_data || card_data->CardID == 0) return;
  CardData = card_data;
  DrawCard();
}

void LobbyCard::DrawCard() {
  static constexpr int LastUpgradableLevel = 14;
  if (!CardData) return;
  const CardDataInfo& data = *CardData;
  InfoBar->SetActive(data.CardCount != 0);
  Cover->SetObjectActive(data.CardCount == 0);
  card->SetCard(
      CardInfo(data.CardID, /*card_grade=*/1, data.Level, data.CardType), /*is_on_field=*/false, /*is_shown=*/true);
  CardLevelText->text = engine::Format("<color=#937f7f>Lv</color> {0}", data.Level);
  CharacterName->text = data.CardName;
  if (NewMark) NewMark->SetActive(data.NewCard);

  const bool has_upgrade_data = data.NowCardCount >= 0;
  const float progress = has_upgrade_data ? data.Progress() : 1;
  UpgradeIcon->SetActive(has_upgrade_data && progress >= 1);
  // Cards above LastUpgradableLevel have no upgrade data, since they can't be upgraded. They show "MAX". If upgrade
  // data is missing for any other card, CARDUPGRADEDATA lacks a row, and the count and the gauge are not updated.
  if (!has_upgrade_data && data.Level <= LastUpgradableLevel) return;
  CardCountText->text =
      has_upgrade_data ? engine::Format("{0}/{1}", data.NowCardCount, data.NextCardLevelCount) : "MAX";
  CardCountGauge->fill = progress;
  CardCountGauge->SetObjectActive(progress < 1);
  CardCountGaugeComplete->SetObjectActive(progress >= 1);
}

void LobbyCard::UpdateCardNewMark(bool is_new) {
  if (CardData) CardData->NewCard = is_new;
  if (NewMark) NewMark->SetActive(is_new);
}

void LobbyCard::OnEnter(const engine::PointerEvent&) {
  if (IsDeck && !PossibleDrag && DeckEditor().IsCurSelectCardDrag()) DeckEditor().PointingDeckCard = this;
}

void LobbyCard::OnExit(const engine::PointerEvent&) {
  if (DeckEditor().PointingDeckCard == Ref<LobbyCard>(this)) DeckEditor().PointingDeckCard = nullptr;
}

void LobbyCard::OnDropped() { DeckEditor().ResetReleaseCard(); }
