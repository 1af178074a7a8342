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

static LobbyDeckInfo& Editor() { return *UI().lobbyDeckInfo; }

// ---- dragging ----

void DeckItem::OnBeginDrag(const engine::PointerEvent& event) {
  IsDragging = true;
  if (!PossibleDrag) return Editor().Scroll(&DragTarget::OnBeginDrag, event);
  BG->touchable = false;  // so that the pointer finds what lies below
  object().SetParent(Editor().object(), true);
}

void DeckItem::OnDrag(const engine::PointerEvent& event) {
  if (!PossibleDrag) return Editor().Scroll(&DragTarget::OnDrag, event);
  const Vector2 at = object().GetInParent<Canvas>()->ToLocal(Editor().object(), event.position);
  object().rectangle()->SetLocalPosition({at.x, at.y, 0});
}

void DeckItem::OnEndDrag(const engine::PointerEvent& event) {
  const engine::Finally done{{this, [this] { IsDragging = false; }}};
  if (BG->touchable) return Editor().Scroll(&DragTarget::OnEndDrag, event);
  BG->touchable = true;
  OnDropped();
}

// ---- a card ----

void LobbyCard::SetCard(Shared<CardDataInfo> cardData) {
  if (!cardData || cardData->CardID == 0) return;
  CardData = cardData;
  DrawCard();
}

void LobbyCard::DrawCard() {
  static constexpr int LastLevelBefore = 14;
  if (!CardData) return;
  const CardDataInfo& own = *CardData;
  InfoBar->SetActive(own.CardCount != 0);
  Cover->SetObjectActive(own.CardCount == 0);
  card->SetCard(CardInfo(own.CardID, 1, own.Level, own.CardType), false, true);
  CardLevelText->text = engine::Format("<color=#937f7f>Lv</color> {0}", own.Level);
  CharacterName->text = own.CardName;
  UpgradeIcon->SetActive(false);
  const bool last = own.NowCardCount < 0;
  if (!last || own.Level > LastLevelBefore) {
    const float progress = last ? 1 : own.Progress();
    CardCountText->text = last ? "MAX" : engine::Format("{0}/{1}", own.NowCardCount, own.NextCardLevelCount);
    CardCountGauge->fill = progress;
    CardCountGauge->SetObjectActive(progress < 1);
    CardCountGaugeComplete->SetObjectActive(progress >= 1);
    UpgradeIcon->SetActive(!last && progress >= 1);
  }
  if (NewMark) NewMark->SetActive(own.NewCard);
}

void LobbyCard::UpdateCardNewMark(bool IsNew) {
  if (CardData) CardData->NewCard = IsNew;
  if (NewMark) NewMark->SetActive(IsNew);
}

void LobbyCard::OnEnter(const engine::PointerEvent&) {
  if (IsDeck && !PossibleDrag && Editor().IsCurSelectCardDrag()) Editor().PointingDeckCard = this;
}

void LobbyCard::OnExit(const engine::PointerEvent&) {
  if (Editor().PointingDeckCard == Ref<LobbyCard>(this)) Editor().PointingDeckCard = nullptr;
}

void LobbyCard::OnDropped() { Editor().ResetReleaseCard(); }
