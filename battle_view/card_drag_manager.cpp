#include "battle_view/card_drag_manager.h"

#include "app/veltrane_app.h"
#include "battle/grid_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card.h"
#include "battle_view/slot.h"
#include "battle_view/trash_can.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"

COMPONENT(CardDragManager, Component) {
  FIELDS(card, cardSound, CardCombineSound, gridLayoutGroup, gridRectTransform, waitingTransform, productionCardSlot,
      nullCard, CardCountText, TrashCan)
}

using engine::WorldPosition;

static constexpr int DragSound = 100004;
static constexpr int FieldColumns = 5, FieldRows = 8;
static constexpr Color TrapColor{0, 0, 1, 1};

Ref<CardDragManager> CardDragManager::Instance() {
  if (!instance) instance = SceneObject::Root().GetInChildren<CardDragManager>();
  return instance;
}

void CardDragManager::OnStart() {
  OnCardPosReset();
  rectTransform = card->object().rectangle();
  buffList = card->BuffIconList;
}

// ---- the hand ----

void CardDragManager::UpdateCard() {
  // The width of each card in a hand of 2, 3, ... 10 cards.
  constexpr float Widths[] = {270, 240, 210, 195, 177, 147, 126, 109, 99};
  constexpr float Height = 270;
  const SceneObject& hand = gridLayoutGroup->object();
  list.clear();
  for (const SceneObject* child : hand.children())
    if (const Ref slot = child->Get<Slot>()) list.push_back(slot);
  const size_t count = hand.children().size();
  if (count >= 2 && count < 2 + std::size(Widths)) gridLayoutGroup->cell = Vector2{Widths[count - 2], Height};
  CardCountText->text = engine::Format("{0}/{1}", count, HandSize);
}

int CardDragManager::Index(const Slot& slot) const {
  return slot.object().parent() == &gridLayoutGroup->object() ? slot.object().SiblingIndex() : -1;
}

void CardDragManager::OnCardPosReset() {
  nullCard->object().SetParent(*waitingTransform);
  nullCard->SetObjectActive(false);
  NullCardIndex = NoGap;
  UpdateCard();
}

// Returns the index in the hand where the gap for the dragged card belongs, or -1 if the hand needs no gap.
int CardDragManager::GapIndexFor(Vector2 pointer, int old_index) const {
  if (list.empty() && !CurSlot->IsBattleSlot) return -1;
  const float x = WorldPosition(card->object()).x;
  int index = 0;
  for (int i = 0; i < static_cast<int>(list.size()); ++i) {
    const Ref<Slot>& slot = list[i];
    // While the dragged card is over an equal card, the gap must not move. Otherwise it would push the equal card away,
    // and the two cards could not be combined.
    if (!CurSlot->IsBattleSlot && slot->m_CardInfo.IsSameCard(CurCardInfo) &&
        engine::Input::IsOver(slot->object(), pointer))
      return old_index == NoGap ? CurSlot->index : old_index;
    if (WorldPosition(slot->object()).x < x) index = i + 1;
  }
  return index;
}

void CardDragManager::OnEnter(Vector2 pos) {
  SceneObject& gap = nullCard->object();
  SceneObject& hand = gridLayoutGroup->object();
  const int old_index = gap.parent() == &hand ? gap.SiblingIndex() : NoGap;
  if (old_index == NoGap) gap.SetParent(hand);
  gap.SetActive(false);
  const int index = list.size() < HandSize && CurSlot ? GapIndexFor(pos, old_index) : -1;
  if (index < 0) return;
  gap.SetSiblingIndex(index);
  gap.SetActive(true);
  UpdateCard();
  const bool has_drag_just_begun = NullCardIndex == NoGap;
  NullCardIndex = gap.SiblingIndex();
  const bool has_moved = !has_drag_just_begun && NullCardIndex != old_index;
  if (!has_moved || list.empty()) return;
  const Ref<Slot> next = list[std::min(static_cast<size_t>(NullCardIndex), list.size() - 1)];
  if (next->audio) Sounds().PlayUISound(next->audio->clip);
}

// ---- a drag ----

void CardDragManager::SelectCard(Ref<Slot> slot) {
  if (CurSlot) ReleaseCard(/*keeps_cell_marks=*/false);
  CurSlot = slot;
  const CardInfo& dragged = slot->m_CardInfo;
  if (dragged.m_eCardType == E_CARDTYPE::Trap) {
    const auto trap = TBL::TRAPGRADEDATA_TABLE::FindById(dragged.GradeDataID());
    const auto action =
        !trap || trap->TrapActionList.empty() ? nullptr : TBL::ACTIONDATA_TABLE::FindById(trap->TrapActionList[0]);
    if (action) SetTrapChecker(action->TargetRangeType);
  }
  if (!dragged.IsValid()) {
    card->SetObjectActive(false);
    return;
  }
  CurCardInfo.SetInfo(dragged.m_iCardID, dragged.m_iCardGrade, dragged.m_iCardLevel, dragged.m_eCardType);
  card->SetCard(CurCardInfo, /*is_on_field=*/false, /*is_shown=*/true);
  SetBuff(slot);
  Sounds().PlaySound(DragSound);
}

void CardDragManager::SetBuff(Ref<Slot> slot) {
  const List<Ref<Picture>>& icons = slot->card->BuffIconList;
  for (size_t i = 0; i < std::min(icons.size(), buffList.size()); ++i) {
    buffList[i]->SetObjectActive(icons[i]->object().active());
    buffList[i]->sprite = icons[i]->sprite;
  }
}

void CardDragManager::SetTrapChecker(E_TARGETRANGETYPE type) {
  CheckIndexList.clear();
  const auto add_square = [this](int radius) {
    for (int y = -radius; y <= radius; ++y)
      for (int x = -radius; x <= radius; ++x) CheckIndexList.push_back({static_cast<float>(x), static_cast<float>(y)});
  };
  switch (type) {
    case E_TARGETRANGETYPE::TargetOne:  // also marked as a cross, although the trap affects only the middle cell
    case E_TARGETRANGETYPE::Cross: CheckIndexList = {{0, 0}, {-1, 0}, {0, -1}, {1, 0}, {0, 1}}; break;
    case E_TARGETRANGETYPE::EightSquare: add_square(1); break;
    case E_TARGETRANGETYPE::DoubleEightSquare: add_square(2); break;
    case E_TARGETRANGETYPE::TargetAndSide: CheckIndexList = {{0, 0}, {-1, 0}, {1, 0}}; break;
    case E_TARGETRANGETYPE::Me: add_square(0); break;
    case E_TARGETRANGETYPE::TargetUpperLeftSquare: {
      const bool south = Network().BattleLocationType == BattleLocationType::South;
      const float left = south ? -1 : 1, up = -left;  // players in the north see the board turned around
      CheckIndexList = {{0, 0}, {left, 0}, {left, up}, {0, up}};
      break;
    }
    default: break;
  }
}

void CardDragManager::PointingCard(Ref<Slot> slot) { PointingSlot = slot && CanDropOn(*slot) ? slot : nullptr; }

bool CardDragManager::CanDropOn(const Slot& slot) const {
  const E_CARDTYPE type = CurCardInfo.m_eCardType;
  const bool can_target_enemies = type == E_CARDTYPE::Trap || type == E_CARDTYPE::Util;
  if (slot.IsEnemyBattleSlot() && !can_target_enemies) return false;
  const bool returns_to_hand = CurSlot && CurSlot->IsBattleSlot && !slot.IsBattleSlot;
  return !returns_to_hand || !slot.m_CardInfo.IsValid() || slot.m_CardInfo.m_eCardType == E_CARDTYPE::Character;
}

void CardDragManager::DisplayTrapChecker(int cell) {
  nowPos = {static_cast<float>(cell % FieldColumns), static_cast<float>(cell / FieldColumns)};
  List<int> cells;
  for (const Vector2 offset : CheckIndexList) {
    const Vector2 position = nowPos + offset;
    if (engine::Rect{0, 0, FieldColumns, FieldRows}.Contains(position))
      cells.push_back(static_cast<int>(position.y) * FieldColumns + static_cast<int>(position.x));
  }
  if (!cells.empty()) Battle().battleUI->SetSkillChecker(cells, TrapColor, false);
}

void CardDragManager::DisplayCharacterAttackRangeChecker(int cell) {
  if (!CurCardInfo.IsValid() || CurCardInfo.m_eCardType != E_CARDTYPE::Character) return;
  const GridManager& grid = GridManager::Instance();
  const int reach = CurCardInfo.m_iAttackRange, row = grid.GetRow(cell), column = grid.GetColumn(cell);
  List<int> cells{cell};
  for (int y = std::max(row - reach, 0); y <= std::min(row + reach, grid.Rows - 1); ++y)
    for (int x = std::max(column - reach, 0); x <= std::min(column + reach, grid.Columns - 1); ++x)
      if (const int other = grid.GetGridIndex(y, x); other != cell && other >= 0) cells.push_back(other);
  Battle().battleUI->SetAttackRangeChecker(cells);
}

void CardDragManager::DisplayCheckerRemove() {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) return;
  screen->RemoveSkillChecker();
  screen->RemoveAttackRangeChecker();
}

void CardDragManager::ReleaseCard(bool keeps_cell_marks) {
  // The slot may be empty, since auto-play may have used the card while the player was dragging it.
  const bool has_card = CurSlot && CurSlot->m_CardInfo.IsValid();
  if (has_card && CurSlot->IsBattleSlot) {
    CurSlot->card->SetObjectActive(true);
  } else if (has_card) {
    const bool gap_shown = nullCard->object().active();
    const int gap = nullCard->object().SiblingIndex();
    CurSlot->ReleaseCard();
    if (gap_shown) CurSlot->object().SetSiblingIndex(gap);
  }
  if (CurSlot && !keeps_cell_marks) DisplayCheckerRemove();
  ClearDrag();
  PointingTrashCan = nullptr;
  OnCardPosReset();
  m_bPlayCardDestroyEffect = false;
}

void CardDragManager::ClearDrag() {
  if (CurSlot) CurSlot->index = -1;
  CurSlot = PointingSlot = nullptr;
  card->SetObjectActive(false);
}

void CardDragManager::ResetCardUIEffect(bool hides_card_marks) {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) return;
  for (const Ref<Slot>& slot : screen->UISlotList)
    if (slot->m_CardInfo.IsValid()) slot->ResetSlotPressedInfo();
  for (const Ref<Slot>& slot : screen->UIWorldSlotList) {
    if (!slot->m_CardInfo.IsValid()) continue;
    slot->ResetSlotPressedInfo();
    if (hides_card_marks) slot->StopCardEtcEffect();
  }
}

// ---- what a drop does ----

// Looks in the hand for cards that are equal to the dragged card and overlap it. If there are one or two, returns the
// slot of the first. If there are more, returns the slot of the one under the finger. Returns null if no such card is
// found, or if the finger is outside the hand.
Ref<Slot> CardDragManager::FindOverlappedEqualCard(Vector2 pointer) const {
  const SceneObject& hand = gridLayoutGroup->object();
  if (!engine::Input::IsOver(gridRectTransform->object(), pointer)) return nullptr;
  const auto area_relative_to_hand = [&hand](const SceneObject& widget) {
    engine::Rect area = engine::AreaOf(widget);
    const Vector3 position = engine::LocalPoint(hand, WorldPosition(widget));
    area.x += position.x;
    area.y += position.y;
    return area;
  };
  List<Ref<Slot>> overlapped;
  for (const Ref<Slot>& slot : list)
    if (slot->m_CardInfo.IsSameCard(CurCardInfo) &&
        area_relative_to_hand(slot->object()).Overlaps(area_relative_to_hand(card->object())))
      overlapped.push_back(slot);
  if (overlapped.empty()) return nullptr;
  if (overlapped.size() < 3) return overlapped.front();
  const auto below_finger = std::ranges::find_if(
      overlapped, [=](const Ref<Slot>& slot) { return engine::Input::IsOver(slot->object(), pointer); });
  return below_finger == overlapped.end() ? nullptr : *below_finger;
}

void CardDragManager::DragEnd(const engine::PointerEvent& event) {
  if (!CurSlot) return;
  if (const Ref<Slot> equal_card = FindOverlappedEqualCard(event.position)) PointingSlot = equal_card;
  if (PointingTrashCan) {
    const bool is_last_character = Battle().battleUI->IsLastCharacterCard(CurCardInfo);
    if (is_last_character) {
      ReleaseCard(/*keeps_cell_marks=*/false);
    } else {
      RemoveCard();
    }
    return;
  }
  if (CurSlot->IsBattleSlot) {
    DropFromField();
    return;
  }
  if (!PointingSlot || PointingSlot == CurSlot) {
    ReleaseCard(/*keeps_cell_marks=*/false);
    return;
  }
  switch (CurCardInfo.m_eCardType) {
    case E_CARDTYPE::Support: DropSupport(); break;
    case E_CARDTYPE::Character:
    case E_CARDTYPE::Monster: DropCharacter(); break;
    case E_CARDTYPE::Trap:
      if (PointingSlot->IsBattleSlot) {
        SetTrap(CurCardInfo);
      } else {
        CombineOrRelease();
      }
      break;
    case E_CARDTYPE::Util:
      if (PointingSlot->IsBattleSlot) {
        DropUtil();
      } else {
        CombineOrRelease();
      }
      break;
  }
}

void CardDragManager::DropFromField() {
  if (!PointingSlot || !PointingSlot->IsBattleSlot) {
    TakeBackToHand();
  } else if (PointingSlot == CurSlot || !PointingSlot->IsMyBattleSlot()) {
    ReleaseCard(/*keeps_cell_marks=*/true);
  } else if (PointingSlot->m_CardInfo.IsEnableCombine(CurCardInfo)) {
    Combine(CurCardInfo);
  } else {
    SwapCard(/*unused*/ true);
  }
}

// Takes the dragged card from the field back into the hand, by swapping it with an empty slot there.
void CardDragManager::TakeBackToHand() {
  const auto& hand = Battle().battleUI->UISlotList;
  const auto is_free = [](const Ref<Slot>& slot) {
    // NullCardIndexCheckReturn is 0 or more while a card is returning from the field to this slot.
    return !slot->m_CardInfo.IsValid() && slot->NullCardIndexCheckReturn < 0;
  };
  auto free = std::ranges::find_if(hand, is_free);
  // During a purchase, take the second free slot, because the server will put the bought card into the first one.
  if (free != hand.end() && Battle().IsBuyingCard) free = std::find_if(free + 1, hand.end(), is_free);
  if (NullCardIndex < 0 || free == hand.end()) {
    const bool is_over_hand_slot = bool(PointingSlot);
    ReleaseCard(/*keeps_cell_marks=*/is_over_hand_slot);
    return;
  }
  PointingSlot = *free;
  SwapCard(/*unused*/ true);
}

void CardDragManager::CombineOrRelease() {
  if (PointingSlot->m_CardInfo.IsEnableCombine(CurCardInfo)) {
    Combine(CurCardInfo);
  } else {
    ReleaseCard(/*keeps_cell_marks=*/false);
  }
}

void CardDragManager::DropCharacter() {
  const CardInfo& target = PointingSlot->m_CardInfo;
  if (!PointingSlot->IsBattleSlot) {
    CombineOrRelease();
  } else if (target.m_iCardID == CurCardInfo.m_iCardID && !PointingSlot->IsMyBattleSlot()) {
    ReleaseCard(/*keeps_cell_marks=*/false);
  } else if (target.IsEnableCombine(CurCardInfo)) {
    Combine(CurCardInfo);
  } else {
    SwapCard(/*unused*/ true);
  }
}

void CardDragManager::DropSupport() {
  const CardInfo& target = PointingSlot->m_CardInfo;
  const int max_grade = VeltraneApp::Instance().GetGameConstantDataIntValue("MAX_CARD_GRADE");
  const bool is_upgrade = CurCardInfo.GetSupportType() == E_SUPPORTTYPE::CharacterUpgrade;
  const bool can_be_upgraded = target.m_eCardType == E_CARDTYPE::Character && target.IsValid() &&
                               target.m_iCardGrade == CurCardInfo.m_iCardGrade && target.m_iCardGrade < max_grade;
  const bool upgrades_target = is_upgrade && can_be_upgraded;
  if (!PointingSlot->IsBattleSlot && !upgrades_target) {
    CombineOrRelease();
  } else if (!target.IsValid()) {
    ReleaseWithMessage("Ingame_Error0003");
  } else if (!TBL::CARDDATA_TABLE::FindById(CurCardInfo.m_iCardID) || (is_upgrade && !can_be_upgraded)) {
    ReleaseWithMessage("Ingame_Error0005");
  } else if (!PointingSlot->IsEnableAddSupportCard(CurCardInfo.m_iCardID, CurCardInfo.m_iCardGrade)) {
    ReleaseWithMessage("PVP_Alert_HLvSupportCard");
  } else {
    SupportCombine(CurCardInfo);
  }
}

void CardDragManager::DropUtil() {
  const auto util = TBL::UTILCOMMONDATA_TABLE::FindById(CurCardInfo.m_iCardID);
  if (!util) {
    ReleaseCard(/*keeps_cell_marks=*/false);
    return;
  }
  if (util->UtilType == E_UTILTYPE::DrawCardUP &&
      !Battle().battleUI->IsEnableUseUtilCard(CurCardInfo.m_iCardID, CurCardInfo.m_iCardGrade)) {
    ReleaseWithMessage("PVP_Alert_HLvUtilCard");
    return;
  }
  SetUtilCard(CurCardInfo);
}

void CardDragManager::ReleaseWithMessage(const std::string& text_key) {
  ReleaseCard(/*keeps_cell_marks=*/false);
  if (const std::string text = TBL::Text(text_key); !text.empty()) Popups().ShowRefusal(text);
}
