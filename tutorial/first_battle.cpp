// The first battle of a new player, which teaches the rules in three rounds. The player wins each round, whatever
// happens in the fight.
#include <fmt/format.h>

#include "account/user_info_manager.h"
#include "account/user_round_result_info.h"
#include "app/scene_change_manager.h"
#include "battle/battle_character.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_result_info.h"
#include "battle_view/battle_result_popup.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/card.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/round_banners.h"
#include "battle_view/slot.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/trash_can.h"
#include "core/coroutine_ex.h"
#include "engine/camera.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"
#include "tutorial/tutorial_units.h"

static constexpr int PurchasePrice = 72;  // soul points for drawing a card, or for a soul charge
static constexpr int MaxRound = 10;       // required by RefreshRoundInfo, but not shown in this battle

static std::string TextKey(int number) { return fmt::format("Tutorial_Info{:04}", number); }
static List<std::string> TextKeys(std::initializer_list<int> numbers) {
  List<std::string> keys;
  for (const int number : numbers) keys.push_back(TextKey(number));
  return keys;
}

// ---- cards, units and fights, which the server controls in other battles ----

Motion& TutorialBattleUI::DealCards(std::initializer_list<DealtCard> cards) {
  CardDragManager& drag = *CardDragManager::Instance();
  Motion& sequence = Motion::Sequence(this);
  drag.gridLayoutGroup->object().EachInChildren<Slot>(
      [&](Slot& slot) { sequence.Join(slot.StayPos(/*waits_long_at_centre=*/false)); });
  const auto screen_position = [this](const Ref<SceneObject>& object) {
    return battleui->UICanvas->ToScreen(WorldPosition(*object));
  };
  Vector2 from = screen_position(battleui->wait);
  const float spacing = (screen_position(battleui->waitEnd).x - from.x) / static_cast<float>(cards.size() + 1);
  for (const auto& [hand_index, card_id] : cards) {
    Slot& slot = *battleui->UISlotList[hand_index];
    slot.SetCardInfo(card_id, 1, 1, TBL::CARDDATA_TABLE::FindById(card_id)->CardType);
    slot.RefreshCard(/*lacks_room_in_hand=*/false);
    slot.SetSlotDeck();
    from.x += spacing;
    sequence.Join(slot.CreateCard(from, /*waits_long_at_centre=*/true));
  }
  drag.UpdateCard();
  return sequence;
}
Motion& TutorialBattleUI::CardDraw_1() { return DealCards({{0, 1011000}, {1, 1019000}, {2, 1008000}, {3, 2001000}}); }
Motion& TutorialBattleUI::CardDraw_2() { return DealCards({{2, 1024000}, {3, 1002000}, {4, 2001000}}); }
Motion& TutorialBattleUI::CardDraw_3() { return DealCards({{0, 2001000}, {1, 1008000}, {2, 1019000}}); }
Motion& TutorialBattleUI::CardDraw_4() { return DealCards({{0, 1008000}}); }

// Deals cards and shows texts at the same time, and ends when both are done. The player can drag the card in the hand
// slot `touchable_slot` as soon as it has been dealt, even if texts are still shown.
Routine TutorialBattleUI::DealAndSay(Motion& (TutorialBattleUI::*draw)(), List<std::string> keys, int touchable_slot) {
  Next = false;
  (this->*draw)().AlsoOnComplete({this, [this, touchable_slot] {
    Next = true;
    if (touchable_slot >= 0) SetTouchable(HandSlot(touchable_slot), true);
  }});
  co_await Say(keys);
  while (!Next) co_await NextFrame{};
}

void TutorialBattleUI::AddSoulPoint(int points, int charge_count) {
  const auto me = Battle().GetMyBattleUserInfo();
  Battle().UpdateSoulPoint(me, me->SoulPoint, ClampedSum(me->SoulPoint, points), charge_count, 0);
}

void TutorialBattleUI::CreateCharacter(
    int cell, int unit_id, int card_id, int grade, int level, bool is_monster, Ref<Slot> slot_with_supports) {
  constexpr float MonsterHealthFactor = 0.5f;
  PlaceUnit({.unit_id = unit_id,
      .cell = cell,
      .card = {card_id, grade, level, E_CARDTYPE::Character},
      .support_slot = slot_with_supports,
      .is_enemy = is_monster,
      .health_factor = is_monster ? MonsterHealthFactor : 1});
}

void TutorialBattleUI::PlaceFighters(const List<Fighter>& monsters, const List<Fighter>& own_units) {
  battleui->UIWorldSlotPanel->SetActive(false);
  for (const Fighter& fighter : monsters) {
    CreateCharacter(fighter.cell, fighter.unit_id, fighter.card_id, fighter.grade, 1, /*is_monster=*/true, nullptr);
    const Ref<Slot> slot = FieldSlot(fighter.cell);
    slot->ResetCardInfo();
    slot->card->SetObjectActive(false);
  }
  for (const Fighter& fighter : own_units)
    CreateCharacter(fighter.cell, fighter.unit_id, fighter.card_id, fighter.grade, 1, /*is_monster=*/false,
        FieldSlot(fighter.cell));
  battleui->PlayRoundFightEffect();
}

// Shows the opponent's cards of the finished round, so that the player sees them while preparing the next round.
void TutorialBattleUI::ShowMonsterCards(const List<Fighter>& monsters) {
  for (const Fighter& fighter : monsters) {
    const Ref<Card> card = FieldSlot(fighter.cell)->card;
    card->SetCard({fighter.card_id, fighter.grade, 1, E_CARDTYPE::Character}, /*is_on_field=*/true, /*is_shown=*/true);
    card->SetObjectActive(true);
  }
}

void TutorialBattleUI::ClearBoard() {
  Battle().ReleaseAllCharacter();
  ObjectPoolManager::Instance().ObjectAllReturn();
  battleui->UIWorldSlotPanel->SetActive(true);
  for (const Ref<Slot>& cell : battleui->UIWorldSlotList) {
    if (!cell->m_CardInfo.IsValid()) continue;
    cell->SupportCard.clear();
    cell->RefreshBuff();
    ObjectPoolManager::Instance().ShowEffect(Battle().CardReloadEffectName, WorldPosition(cell->object()));
  }
}

// Lets the units fight, and then shows a victory of the player, even if the player's units have lost. The damage that
// is shown comes from `my_result` and `enemy_result`, not from the fight. If `uses_soul_charges` is true, the player's
// soul charges do a part of this damage, and are used up.
Routine TutorialBattleUI::Fight(int enemy_hand_card_count, UserRoundResultInfo my_result,
    UserRoundResultInfo enemy_result, bool uses_soul_charges, float seconds_for_result) {
  const bool is_first_round = curTutorialStep == eTutorialMaze::Step_1;
  Battle().PlayCameraZoom(CameraZoomType::BattlePlay);
  Battle().m_eCurrentBattleState = BattleGameState::Play;
  Battle().m_bEnablePVEAIProcess = true;
  Battle().m_bEnablePVEAIProcessRoundEnd = false;
  Battle().m_bCompletePostBattleProcess = false;
  battleui->EnemyCardCountText->text = engine::Format("{0}/{1}", enemy_hand_card_count, CardDragManager::HandSize);
  while (Battle().CheckBattleRoundResult() == BattleResultType::None) co_await NextFrame{};

  const bool is_perfect = IsPerfectWin(Battle().GetMyLiveCharacterCount());
  if (is_perfect) ++perfect_round_count_;
  battleui->PlayBattleRoundResultEffect(is_perfect ? RoundResultType::Perfect : RoundResultType::Victory);
  if (is_perfect) CoroutineEx::StartWaitThenCallback(Battle(), 1, {&Battle(), [] { Battle().PlayPerfectWinEffect(); }});
  Battle().PlayCameraZoom(CameraZoomType::BattleWait);
  if (is_first_round) co_await Seconds{1};
  // ResultEffect shows the attack with the soul charges, and then how many charges are left: none.
  if (uses_soul_charges) Battle().GetMyBattleUserInfo()->ChargedSoulPoint = 0;
  StartRoutine(Battle().ResultEffect(
      BattleResultType::RedWin, uses_soul_charges, my_result, enemy_result, /*is_defeated=*/false));
  co_await Seconds{seconds_for_result};
  Battle().m_eCurrentBattleState = BattleGameState::Wait;
}

// ---- the three rounds ----

Routine TutorialBattleUI::Step_1() {
  // From now on, pressing the player's portrait does nothing. The buttons for drawing cards and for soul charges only
  // react while the tutorial asks the player to press them.
  if (const Ref portrait = battleui->UICanvaseSafeArea->Find("MyPortrait")) portrait->Get<Button>()->RemoveListeners();
  for (const Ref<Picture>& picture : {battleui->SoulPointEvent, battleui->CardCreateEvent})
    picture->object().GetInParent<Button>()->RemoveListeners();
  CardDragManager::Instance()->TrashCan->SetEnabled(false);
  NolloBox->SetActive(false);
  while (SceneChangeManager::Instance().IsLoading()) co_await NextFrame{};
  co_await Seconds{1};  // until the screen that introduces both players has opened
  while (battleui->IsPlayVersusEffect_PVP()) co_await NextFrame{};
  Battle().m_bDrawCardEffectComplete = true;
  AddSoulPoint(24);
  NolloBox->SetActive(true);
  co_await Say(TextKeys({1, 2, 3}));
  co_await DealAndSay(&TutorialBattleUI::CardDraw_1, TextKeys({4}), 2);
  co_await DragToField(2, 12);
  HideGuidance();
  co_await Say(TextKeys({5, 6}));
  SetTouchable(HandSlot(3), true);
  co_await ExplainObject(&HandSlot(3)->card->object(), TextKeys({7, 8}));
  Combine = true;
  co_await DragToField(3, 12);
  HideGuidance();
  NolloBox->SetActive(false);
  dec->text = "";
  co_await Seconds{1};

  const List<Fighter> monsters = {{.cell = 27, .unit_id = 1, .card_id = 1001000}};
  PlaceFighters(monsters, {{.cell = 12, .unit_id = 2, .card_id = 1008000}});
  co_await Seconds{1};
  co_await Fight(/*enemy_hand_card_count=*/3, {.SoulChargedCount = 5},
      {.BattleCharacterDamage = 333, .SoulChargedCount = 0}, /*uses_soul_charges=*/false, /*seconds_for_result=*/4);
  NolloBox->SetActive(true);
  co_await Say(TextKeys({9, 10}));
  NolloBox->SetActive(false);
  dec->text = "";
  ClearBoard();
  battleui->ClearUsedUtilCard();
  ShowMonsterCards(monsters);
  NextStep();
}

// Shows the texts, with a frame around the object that they explain.
Routine TutorialBattleUI::ExplainObject(Ref<SceneObject> target, List<std::string> keys) {
  AttachFrame(UITargetTingImage, *target);
  co_await Say(keys);
  UITargetTingImage->SetObjectActive(false);
}

// Explains a card in the hand, shows how to drag it to the cell, and ends when the player has done so.
Routine TutorialBattleUI::TeachPlacement(int hand_index, int cell, List<std::string> keys) {
  SetTouchable(HandSlot(hand_index), true);
  co_await ExplainObject(&HandSlot(hand_index)->card->CardType->object(), keys);
  co_await DragToField(hand_index, cell);
  HideGuidance();
}

Routine TutorialBattleUI::Step_2() {
  AddSoulPoint(24);
  battleui->RefreshRoundInfo(2, BattleRoundType::Normal, MaxRound, /*show_round_type_icon=*/false);
  co_await Seconds{1};
  NolloBox->SetActive(true);
  co_await DealAndSay(&TutorialBattleUI::CardDraw_2, TextKeys({11}));
  co_await ExplainObject(&HandSlot(1)->card->CardType->object(), TextKeys({12}));
  co_await Say(TextKeys({13, 14, 61, 62, 63, 64, 15}));
  co_await ExplainObject(&FieldSlot(12)->object(), TextKeys({65, 66}));
  co_await TeachPlacement(1, 17, TextKeys({67, 68}));
  co_await TeachPlacement(2, 1, TextKeys({69, 70}));
  co_await TeachPlacement(0, 7, TextKeys({71, 72}));
  co_await TeachPlacement(3, 2, TextKeys({73, 74}));
  co_await Say(TextKeys({75, 76, 77, 78, 79}));
  NolloBox->SetActive(false);
  co_await Seconds{1};

  // For each fighter: cell, unit ID, card ID.
  const List<Fighter> monsters = {
      {22, 1, 1003000}, {27, 3, 1001000}, {32, 5, 1009000}, {31, 7, 1005000}, {37, 9, 1014000}};
  PlaceFighters(monsters, {{17, 2, 1019000}, {12, 4, 1008000}, {7, 6, 1011000}, {2, 8, 1002000}, {1, 10, 1024000}});
  co_await Seconds{1};
  co_await Fight(/*enemy_hand_card_count=*/2, {.SoulChargedCount = 5},
      {.BattleCharacterDamage = 333, .SoulChargedCount = 0}, /*uses_soul_charges=*/false, /*seconds_for_result=*/5);
  ClearBoard();
  ShowMonsterCards(monsters);
  dec->text = "";
  NextStep();
}

// Two equal cards become one card of a higher grade. The player first combines cards of the hand with cards on the
// field, and then two support cards in the hand.
Routine TutorialBattleUI::TeachCombining() {
  SetTouchable(HandSlot(1), true);
  co_await Say(TextKey(16));
  co_await DragToField(1, 12);
  HideGuidance();
  co_await DragToField(2, 17);
  HideGuidance();
  for (const int support_slot : {0, 4}) SetTouchable(HandSlot(support_slot), true);
  co_await Say(TextKey(17));
  // The player combines two cards in the hand by dragging one of them to the other.
  co_await DragCard(/*is_from_field=*/false, 0, /*is_to_field=*/false, 4);
  HideGuidance();
  const int combined_slot = HandSlot(4)->m_CardInfo.IsValid() ? 4 : 0;
  SetTouchable(HandSlot(combined_slot), true);
  co_await Say(TextKey(18));
  co_await DragToField(combined_slot, 7);
  HideGuidance();
}

Routine TutorialBattleUI::TeachBuyingCards() {
  Type(TextKey(19));
  AddSoulPoint(PurchasePrice);
  PointAt(battleui->CardCreateEvent->object());
  WatchForPress(battleui->CardCreateEvent);
  while (!bClickAction) co_await NextFrame{};
  HideGuidance();
  battleui->CardCreateEvent->object().GetInParent<Button>()->RemoveListeners();
  CardDraw_4();
  AddSoulPoint(-PurchasePrice);
  co_await Seconds{2};
  co_await Say(TextKey(20));
}

Routine TutorialBattleUI::TeachDiscarding() {
  SetTouchable(HandSlot(0), true);
  co_await ExplainObject(&battleui->SoulPointEvent->object(), {TextKey(21)});
  CardDragManager::Instance()->TrashCan->SetEnabled(true);
  co_await DeleteDrag(/*is_from_field=*/false, 0);
  AddSoulPoint(18);
  co_await Say(TextKeys({22, 23}));
}

Routine TutorialBattleUI::TeachSoulCharge() {
  NolloBox->SetActive(false);
  PointAt(battleui->SoulPointEvent->object());
  HighlightSoulGem();
  WatchForPress(battleui->SoulPointEvent);
  while (!bClickAction) co_await NextFrame{};
  FingerTouch->SetActive(false);
  UITargetTingImage->SetObjectActive(false);
  battleui->SoulPointEvent->object().GetInParent<Button>()->RemoveListeners();
  AddSoulPoint(-PurchasePrice, 1);
  co_await Seconds{2};
  NolloBox->SetActive(true);
  co_await Say(TextKeys({24, 25, 26}));
  NolloBox->SetActive(false);
  HideGuidance();
}

Routine TutorialBattleUI::Step_3() {
  battleui->RefreshRoundInfo(3, BattleRoundType::Normal, MaxRound, /*show_round_type_icon=*/false);
  AddSoulPoint(24);
  co_await Seconds{2};
  CardDraw_3();
  co_await Seconds{2};
  NolloBox->SetActive(true);
  co_await TeachCombining();
  co_await TeachBuyingCards();
  co_await TeachDiscarding();
  co_await TeachSoulCharge();
  co_await Seconds{1};

  // For each fighter: cell, unit ID, card ID and, if it is not 1, the grade.
  PlaceFighters({{22, 1, 1003000}, {27, 3, 1001000}, {32, 5, 1009000}, {31, 7, 1005000}, {37, 9, 1014000}},
      {{17, 2, 1019000, 2}, {12, 4, 1008000, 2}, {7, 6, 1011000}, {2, 8, 1002000}, {1, 10, 1024000}});
  co_await Seconds{1};
  battleui->EnemySoulPointInfoText->text = "1/5";
  co_await Fight(/*enemy_hand_card_count=*/5, {.SoulChargedCount = 0},
      {.BattleCharacterDamage = 224, .SoulChargedDamage = 110, .SoulChargedCount = 0}, /*uses_soul_charges=*/true,
      /*seconds_for_result=*/5);
  User().SetTutorialStep(TutorialID::MazeEnd);
  ShowResult();
}

// Shows a frame around the first gem of the soul stone.
void TutorialBattleUI::HighlightSoulGem() {
  constexpr Vector2 GemSize{84, 84};
  const Ref<SoulStoneObject> stone = Battle().MySoulStoneObject;
  if (!stone || stone->SoulGems.empty()) return;
  // ShowFrameOnPage gives the frame the scale and rotation of its target. Those of the gem do not fit this page. So the
  // frame is first shown around a button of the page, and then moved to the gem.
  ShowFrameOnPage(UITargetTingImage_sub, battleui->SoulPointEvent->object());
  SceneObject& frame = UITargetTingImage_sub->object();
  frame.rectangle()->SetSize(GemSize);
  // The gem and this page are drawn by different cameras. So the gem's position is converted to a point on the screen,
  // and this point to a position on the page.
  const Vector2 screen = engine::Camera::Main()->ToScreen(WorldPosition(*stone->SoulGems[0]));
  SetWorldPosition(frame, battleui->UICanvas->ToWorld(screen));
}

void TutorialBattleUI::ShowResult() {
  constexpr int RewardPack = 9013000;
  BattlePVPResultInfo result;
  result.Win = true;
  result.PerfectCount = perfect_round_count_;
  result.EnemyNicName = Battle().GetAnotherBattleUserInfo()->NickName;
  result.AddRewardItemInfo({UserItemInfo(RewardPack, 1), false});
  const Ref<BattleResultPopup> popup = BattleResultPopup::ShowBattleResultPopup(result, battleui->UICanvaseSafeArea);
  Battle().resultPopup = popup;
  TutorialAgent::Instance().tutorialBattleUI = nullptr;
  const Ref close = popup ? popup->object().Find("Button/CloseBtn") : nullptr;
  if (!close) return;
  PointAt(*close);
  FingerTouch->SetParent(*close);  // if the finger stayed on the tutorial's page, the popup would cover it
  FingerTouch->position = Vector3{-close->rectangle()->rect().width * FingerOffset, 0, 0};
}
