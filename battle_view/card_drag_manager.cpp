#include "battle_view/card_drag_manager.h"

#include "app/veltrane_app.h"
#include "battle/grid_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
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

static constexpr int TakeSound = 100004;
static constexpr int TrapColumns = 5, TrapRows = 8;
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
  constexpr float Widths[] = {270, 240, 210, 195, 177, 147, 126, 109, 99}, Height = 270;  // for 2, 3 and more cards
  const SceneObject& hand = gridLayoutGroup->object();
  list.clear();
  for (const SceneObject* child : hand.children())
    if (const Ref slot = child->Get<Slot>()) list.push_back(slot);
  const size_t count = hand.children().size();
  if (count >= 2 && count < 2 + std::size(Widths)) gridLayoutGroup->cell = Vector2{Widths[count - 2], Height};
  CardCountText->text = engine::Format("{0}/{1}", count, HandSize);
}

int CardDragManager::Index(const Slot& card) const {
  return card.object().parent() == &gridLayoutGroup->object() ? card.object().SiblingIndex() : -1;
}

void CardDragManager::OnCardPosReset() {
  nullCard->object().SetParent(*waitingTransform);
  nullCard->SetShown(false);
  NullCardIndex = Parked;
  UpdateCard();
}

// The index of the gap: behind the last card to the left of the dragged one. Over a card of the same kind, with which
// the dragged one can be combined, the gap doesn't move, so that this card stays below the finger.
int CardDragManager::GapPlace(Vector2 pos, int before) const {
  if (list.empty() && !CurSlot->IsBattleSlot) return -1;
  const float x = WorldPosition(card->object()).x;
  int place = 0;
  for (int i = 0; i < static_cast<int>(list.size()); ++i) {
    const Ref<Slot>& slot = list[i];
    if (!CurSlot->IsBattleSlot && slot->m_CardInfo.IsSameCard(CurCardInfo) &&
        engine::Input::IsOver(slot->object(), pos))
      return before == Parked ? CurSlot->index : before;
    if (WorldPosition(slot->object()).x < x) place = i + 1;
  }
  return place;
}

void CardDragManager::OnEnter(Vector2 pos) {
  SceneObject& gap = nullCard->object();
  SceneObject& hand = gridLayoutGroup->object();
  const int before = gap.parent() == &hand ? gap.SiblingIndex() : Parked;
  if (before == Parked) gap.SetParent(hand);
  gap.SetActive(false);
  const int place = list.size() < HandSize && CurSlot ? GapPlace(pos, before) : -1;
  if (place < 0) return;
  gap.SetSiblingIndex(place);
  gap.SetActive(true);
  UpdateCard();
  const int known = std::exchange(NullCardIndex, gap.SiblingIndex());
  if (known == Parked || NullCardIndex == before || list.empty()) return;
  const Ref<Slot> next = list[std::min(static_cast<size_t>(NullCardIndex), list.size() - 1)];
  if (next->audio) Sounds().PlayUISound(next->audio->clip);
}

// ---- a drag ----

void CardDragManager::SelectCard(Ref<Slot> slot) {
  if (CurSlot) ReleaseCard(false);
  CurSlot = slot;
  const CardInfo& taken = slot->m_CardInfo;
  if (taken.m_eCardType == E_CARDTYPE::Trap) {
    const auto trap = TBL::TRAPGRADEDATA_TABLE::FindById(taken.GradeDataID());
    const auto action =
        !trap || trap->TrapActionList.empty() ? nullptr : TBL::ACTIONDATA_TABLE::FindById(trap->TrapActionList[0]);
    if (action) SetTrapChecker(action->TargetRangeType);
  }
  if (!taken.IsValid()) return card->SetShown(false);
  CurCardInfo.SetInfo(taken.m_iCardID, taken.m_iCardGrade, taken.m_iCardLevel, taken.m_eCardType);
  card->SetCard(CurCardInfo, false, true);
  SetBuff(slot);
  Sounds().PlaySound(TakeSound);
}

void CardDragManager::SetBuff(Ref<Slot> slot) {
  const List<Ref<Picture>>& icons = slot->card->BuffIconList;
  for (size_t i = 0; i < std::min(icons.size(), buffList.size()); ++i) {
    buffList[i]->SetShown(icons[i]->object().active());
    buffList[i]->sprite = icons[i]->sprite;
  }
}

void CardDragManager::SetTrapChecker(E_TARGETRANGETYPE type) {
  CheckIndexList.clear();
  const auto add_square = [this](int reach) {
    for (int y = -reach; y <= reach; ++y)
      for (int x = -reach; x <= reach; ++x) CheckIndexList.push_back({static_cast<float>(x), static_cast<float>(y)});
  };
  switch (type) {
    case E_TARGETRANGETYPE::TargetOne:
    case E_TARGETRANGETYPE::Cross: CheckIndexList = {{0, 0}, {-1, 0}, {0, -1}, {1, 0}, {0, 1}}; break;
    case E_TARGETRANGETYPE::EightSquare: add_square(1); break;
    case E_TARGETRANGETYPE::DoubleEightSquare: add_square(2); break;
    case E_TARGETRANGETYPE::TargetAndSide: CheckIndexList = {{0, 0}, {-1, 0}, {1, 0}}; break;
    case E_TARGETRANGETYPE::Me: add_square(0); break;
    case E_TARGETRANGETYPE::TargetUpperLeftSquare: {
      const bool south = Network().BattleLocationType == BattleLocationType::South;
      const float left = south ? -1 : 1;
      CheckIndexList = {{0, 0}, {left, 0}, {left, -left}, {0, -left}};
      break;
    }
    default: break;
  }
}

void CardDragManager::PointingCard(Ref<Slot> slot) {
  const E_CARDTYPE type = CurCardInfo.m_eCardType;
  const bool for_enemies = type == E_CARDTYPE::Trap || type == E_CARDTYPE::Util;
  const bool refused =
      slot && ((slot->IsEnemyBattleSlot() && !for_enemies) ||
                  (CurSlot && CurSlot->IsBattleSlot && !slot->IsBattleSlot && slot->m_CardInfo.IsValid() &&
                      slot->m_CardInfo.m_eCardType != E_CARDTYPE::Character));
  PointingSlot = refused ? nullptr : slot;
}

void CardDragManager::DisplayTrapChecker(int posIndex) {
  nowPos = {static_cast<float>(posIndex % TrapColumns), static_cast<float>(posIndex / TrapColumns)};
  List<int> cells;
  for (const Vector2 offset : CheckIndexList) {
    const Vector2 cell = nowPos + offset;
    if (engine::Rect{0, 0, TrapColumns, TrapRows}.Contains(cell))
      cells.push_back(static_cast<int>(cell.y) * TrapColumns + static_cast<int>(cell.x));
  }
  if (!cells.empty()) Battle().battleUI->SetSkillChecker(cells, TrapColor, false);
}

void CardDragManager::DisplayCharacterAttackRangeChecker(int PositionIndex) {
  if (!CurCardInfo.IsValid() || CurCardInfo.m_eCardType != E_CARDTYPE::Character) return;
  const GridManager& grid = GridManager::Instance();
  const int reach = CurCardInfo.m_iAttackRange, row = grid.GetRow(PositionIndex),
            column = grid.GetColumn(PositionIndex);
  List<int> cells{PositionIndex};
  for (int y = std::max(row - reach, 0); y <= std::min(row + reach, grid.Rows - 1); ++y)
    for (int x = std::max(column - reach, 0); x <= std::min(column + reach, grid.Columns - 1); ++x)
      if (const int cell = grid.GetGridIndex(y, x); cell != PositionIndex && cell >= 0) cells.push_back(cell);
  Battle().battleUI->SetAttackRangeChecker(cells);
}

void CardDragManager::DisplayCheckerRemove() {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) return;
  screen->RemoveSkillChecker();
  screen->RemoveAttackRangeChecker();
}

void CardDragManager::ReleaseCard(bool reset) {
  // On a slow connection, the answer to a card's last move may arrive, and empty the slot, while it is dragged again.
  const bool comes_back = CurSlot && CurSlot->m_CardInfo.IsValid();
  if (comes_back && CurSlot->IsBattleSlot) {
    CurSlot->card->SetShown(true);
  } else if (comes_back && !reset) {
    const bool gap_shown = nullCard->object().active();
    const int gap = nullCard->object().SiblingIndex();
    CurSlot->ReleaseCard();
    if (gap_shown) CurSlot->object().SetSiblingIndex(gap);
  }
  if (CurSlot && !reset) DisplayCheckerRemove();
  EndDrag();
  PointingTrashCan = nullptr;
  OnCardPosReset();
  m_bPlayCardDestroyEffect = false;
}

void CardDragManager::EndDrag() {
  CurSlot = PointingSlot = nullptr;
  card->SetShown(false);
}

void CardDragManager::ResetCardUIEffect(bool bIsBattlePlay) {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) return;
  for (const Ref<Slot>& slot : screen->UISlotList)
    if (slot->m_CardInfo.IsValid()) slot->ResetSlotPressedInfo();
  for (const Ref<Slot>& slot : screen->UIWorldSlotList) {
    if (!slot->m_CardInfo.IsValid()) continue;
    slot->ResetSlotPressedInfo();
    if (bIsBattlePlay) slot->StopCardEtcEffect();
  }
}

// ---- what a drop means ----

// Points to a card in the hand that is the same as the dragged one and touched by it. Of three or more, the one below
// the finger is taken.
void CardDragManager::FindLikeCard(Vector2 pointer) {
  const SceneObject& hand = gridLayoutGroup->object();
  if (!engine::Input::IsOver(gridRectTransform->object(), pointer)) return;
  const auto area = [&hand](const SceneObject& widget) {
    engine::Rect area = engine::AreaOf(widget);
    const Vector3 place = engine::LocalPoint(hand, WorldPosition(widget));
    area.x += place.x;
    area.y += place.y;
    return area;
  };
  List<Ref<Slot>> like;
  for (const Ref<Slot>& slot : list)
    if (slot->m_CardInfo.IsSameCard(CurCardInfo) && area(slot->object()).Overlaps(area(card->object())))
      like.push_back(slot);
  if (like.size() == 1 || like.size() == 2) PointingSlot = like.front();
  if (like.size() < 3) return;
  const auto below =
      std::ranges::find_if(like, [=](const Ref<Slot>& slot) { return engine::Input::IsOver(slot->object(), pointer); });
  if (below != like.end()) PointingSlot = *below;
}

void CardDragManager::DragEnd(const engine::PointerEvent& eventData) {
  if (!CurSlot) return;
  FindLikeCard(eventData.position);
  if (PointingTrashCan) {
    const bool last = Battle().battleUI->IsLastCharacterCard(CurCardInfo);
    return last ? ReleaseCard(false) : RemoveCard();
  }
  if (CurSlot->IsBattleSlot) return DropFromField();
  if (!PointingSlot || PointingSlot == CurSlot) return ReleaseCard(false);
  switch (CurCardInfo.m_eCardType) {
    case E_CARDTYPE::Support: return DropSupport();
    case E_CARDTYPE::Character:
    case E_CARDTYPE::Monster: return DropCharacter();
    case E_CARDTYPE::Trap: return PointingSlot->IsBattleSlot ? SetTrap(CurCardInfo) : CombineOrRelease();
    case E_CARDTYPE::Util: return PointingSlot->IsBattleSlot ? DropUtil() : CombineOrRelease();
  }
}

void CardDragManager::DropFromField() {
  if (!PointingSlot || !PointingSlot->IsBattleSlot) return TakeBack();
  if (PointingSlot == CurSlot || !PointingSlot->IsMyBattleSlot()) return ReleaseCard(true);
  if (PointingSlot->m_CardInfo.IsEnableCombine(CurCardInfo)) {
    Combine(CurCardInfo);
  } else {
    SwapCard(true);
  }
}

// Takes a card back into the hand, where the gap is: it is swapped with the first empty slot to which no other card is
// on its way. If a new card is being bought, that one gets the first such slot, and this card the next.
void CardDragManager::TakeBack() {
  const auto& hand = Battle().battleUI->UISlotList;
  const auto is_free = [](const Ref<Slot>& slot) {
    return !slot->m_CardInfo.IsValid() && slot->NullCardIndexCheckReturn < 0;
  };
  auto free = std::ranges::find_if(hand, is_free);
  if (free != hand.end() && !Network().IsGateOpen<NetworkVeltrane::C2S_Battle_Zone_Card_Create>())
    free = std::find_if(free + 1, hand.end(), is_free);
  if (NullCardIndex < 0 || free == hand.end()) return ReleaseCard(bool(PointingSlot));
  PointingSlot = *free;
  SwapCard(true);
}

void CardDragManager::CombineOrRelease() {
  if (PointingSlot->m_CardInfo.IsEnableCombine(CurCardInfo)) {
    Combine(CurCardInfo);
  } else {
    ReleaseCard(false);
  }
}

void CardDragManager::DropCharacter() {
  const CardInfo& there = PointingSlot->m_CardInfo;
  if (!PointingSlot->IsBattleSlot) return CombineOrRelease();
  if (there.m_iCardID == CurCardInfo.m_iCardID && !PointingSlot->IsMyBattleSlot()) return ReleaseCard(false);
  if (there.IsEnableCombine(CurCardInfo)) {
    Combine(CurCardInfo);
  } else {
    SwapCard(true);
  }
}

void CardDragManager::DropSupport() {
  const CardInfo& there = PointingSlot->m_CardInfo;
  const int max_grade = VeltraneApp::Instance().GetGameConstantDataIntValue("MAX_CARD_GRADE");
  const bool on_field = PointingSlot->IsBattleSlot,
             upgrade = CurCardInfo.GetSupportType() == E_SUPPORTTYPE::CharacterUpgrade,
             upgradable = there.m_eCardType == E_CARDTYPE::Character && there.IsValid() &&
                          there.m_iCardGrade == CurCardInfo.m_iCardGrade && there.m_iCardGrade < max_grade;
  if (on_field && !there.IsValid()) return Refuse("Ingame_Error0003");
  if (!on_field && there.IsEnableCombine(CurCardInfo)) return Combine(CurCardInfo);
  if (!on_field && !(upgrade && upgradable)) return ReleaseCard(false);
  if (!TBL::CARDDATA_TABLE::FindById(CurCardInfo.m_iCardID) || (upgrade && !upgradable))
    return Refuse("Ingame_Error0005");
  if (!PointingSlot->IsEnableAddSupportCard(CurCardInfo.m_iCardID, CurCardInfo.m_iCardGrade))
    return Refuse("PVP_Alert_HLvSupportCard", "이미 동일하거나 더 나은 서포트카드가 적용중입니다.");
  SupportCombine(CurCardInfo);
}

void CardDragManager::DropUtil() {
  const auto util = TBL::UTILCOMMONDATA_TABLE::FindById(CurCardInfo.m_iCardID);
  if (!util) return ReleaseCard(false);
  if (util->UtilType == E_UTILTYPE::DrawCardUP &&
      !Battle().battleUI->IsEnableUseUtilCard(CurCardInfo.m_iCardID, CurCardInfo.m_iCardGrade))
    return Refuse("PVP_Alert_HLvUtilCard", "이미 동일하거나 더 나은 유틸카드가 적용중입니다.");
  SetUtilCard(CurCardInfo);
}

void CardDragManager::Refuse(const std::string& key, const std::string& fallback) {
  ReleaseCard(false);
  if (const std::string text = TBL::Text(key, fallback); !text.empty()) Popups().Refuse(text);
}
