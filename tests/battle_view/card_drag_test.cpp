#include "account/account_requests.h"
#include "battle_view/card.h"
#include "battle_view/skill_effects.h"
#include "engine/device.h"
#include "engine/input.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "tests/battle_view/battle_fixture.h"
#include "tests/tutorial/tutorial_player.h"
#include "ui/ticker.h"

using namespace NetworkVeltrane;
using namespace tests;

namespace {

struct CardDrag : BattleScreenTest {
  FakeServer server;

  void Begin(BattleZoneType zone = BattleZoneType::PVP_Matching, BattleLocationType side = BattleLocationType::South) {
    EnterBattle(zone, side);
    Connect(server);
    Battle().m_bDrawCardEffectComplete = true;
    screen().UIWorldSlotPanel->SetActive(true);
    screen().TouchBlock->SetObjectActive(false);
    RunFrames(2, 0.02f);
  }
  // The content of a slot, as the server's answers describe it. id: the card's id, or 0 for an empty slot.
  static Record<BattleCardInfo> SlotContent(int id) {
    return Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(id, 1, 1), nullptr);
  }
  // Returns the name of the request that the client has sent since the last call, without its prefix C2S_Battle_Zone_.
  // If the client has shown a message to the player instead, returns the message's text. Returns "" if it did neither.
  std::string Outcome() {
    for (const Ref<Ticker>& ticker : Popups().TickerList) {
      if (!ticker->object().active()) continue;
      ticker->Disable();
      return *ticker->text->text;
    }
    // This request only marks the end. When it reaches the server, all earlier requests have arrived, too.
    SendUserTutorialUpdate(++end_mark_count_);
    const std::string end_mark = "C2S_User_Tutorial_Update";
    std::string names;
    WaitUntil([&] {
      names = server.Names();
      return names.size() > read_length_ && names.ends_with(end_mark);
    });
    std::string request = names.substr(read_length_, names.size() - read_length_ - end_mark.size());
    read_length_ = names.size();
    std::erase(request, ' ');
    constexpr std::string_view Prefix = "C2S_Battle_Zone_";
    if (request.starts_with(Prefix)) request.erase(0, Prefix.size());
    return request;
  }
  // Returns the Card_Swap request whose name Outcome() has just returned. It is the last request but one, since
  // Outcome() sends its end mark after it.
  auto LastSwap() { return server.Received()[server.Received().size() - 2].Read<C2S_Battle_Zone_Card_Swap>(); }
  static bool CanDrag(Slot& slot) {
    slot.OnBeginDrag({});
    const bool is_dragged = drag().CurSlot == &slot;
    drag().ReleaseCard(false);
    return is_dragged;
  }
  void SetUp() override {
    BattleScreenTest::SetUp();
    Begin();
    read_length_ = server.Names().size();
  }

 private:
  size_t read_length_ = 0;  // length of the part of server.Names() that Outcome() has already returned
  int end_mark_count_ = 0;
};

TEST_F(CardDrag, TheCardAndItsTargetDecideWhatADropDoes) {
  constexpr int MyCell = 2, EnemyCell = 37;
  const auto text = [](const char* key) { return TBL::Text(key); };
  const struct {
    const char* description;
    int card, grade;
    int target_card, target_grade;  // 0 for no card
    int cell;                       // below 0: the target is in the hand
    std::string outcome;
  } cases[] = {
      {"a character on an empty cell", Fighter, 1, 0, 0, MyCell, "Card_Swap"},
      {"a character on a different character", Fighter, 1, OtherFighter, 1, MyCell, "Card_Swap"},
      {"a character on the same character of another grade", Fighter, 1, Fighter, 2, MyCell, "Card_Swap"},
      {"a character on an equal character", Fighter, 2, Fighter, 2, MyCell, "Card_Combine"},
      {"equal characters in the hand", Fighter, 2, Fighter, 2, -1, "Card_Combine"},
      {"different characters in the hand", Fighter, 2, OtherFighter, 2, -1, ""},
      {"equal characters of the highest grade", Fighter, 5, Fighter, 5, MyCell, "Card_Swap"},
      {"a support card on an empty cell", Support, 1, 0, 0, MyCell, text("Ingame_Error0003")},
      {"a support card on a character", Support, 1, Fighter, 3, MyCell, "Card_AddSupport"},
      {"an upgrade card on a character of another grade", Upgrade, 1, Fighter, 2, MyCell, text("Ingame_Error0005")},
      {"an upgrade card on a character of the highest grade", Upgrade, 5, Fighter, 5, MyCell, text("Ingame_Error0005")},
      {"an upgrade card on a character of the same grade", Upgrade, 2, Fighter, 2, MyCell, "Card_AddSupport"},
      {"an upgrade card on a character of the same grade in the hand", Upgrade, 2, Fighter, 2, -1, "Card_AddSupport"},
      {"a trap on an enemy cell", Trap, 1, 0, 0, EnemyCell, "Placement_BattleTrap"},
      {"a utility card on an enemy cell", Util, 1, 0, 0, EnemyCell, "Placement_UtilCard"},
      {"a character on an enemy cell", Fighter, 1, 0, 0, EnemyCell, ""},
  };
  for (const auto& test_case : cases) {
    SCOPED_TRACE(test_case.description);
    screen().ResetCard();
    drag().SlotsAwaitingAnswer.clear();
    PutCard(Hand(0), test_case.card, test_case.grade);
    Slot& target = test_case.cell < 0 ? Hand(1) : Cell(test_case.cell);
    if (test_case.target_card) PutCard(target, test_case.target_card, test_case.target_grade);
    Hand(0).OnBeginDrag({});
    drag().PointingCard(&target);
    drag().DragEnd({});
    EXPECT_EQ(Outcome(), test_case.outcome);
    EXPECT_FALSE(drag().CurSlot);
    // A card can't be dragged while a request for its slot is unanswered.
    const bool awaits_answer = test_case.outcome.starts_with("Card_");
    EXPECT_EQ(CanDrag(target), test_case.target_card && !awaits_answer);
  }
}

// After a request to move a card, both slots keep their old cards until the server answers. The player can't drag these
// cards in the meantime, since the server may already have replaced them.
TEST_F(CardDrag, ACardCanBeDraggedAfterAllRequestsForItsSlotWereAnswered) {
  using enum CardSlotType;
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), Fighter);
  PutCard(Cell(7), OtherFighter);
  drag().SwapCard(&Hand(0), &Cell(7));
  drag().SwapCard(&Hand(1), &Cell(7));
  Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Battle,
      .DestCardSlotIndex = 7,
      .DestCardInfo = SlotContent(Fighter),
      .SrcCardSlotType = Deck,
      .SrcCardInfo = SlotContent(OtherFighter)});
  EXPECT_FALSE(CanDrag(Cell(7)));
  Receive<S2C_Battle_Zone_Card_Swap>({.Result = 1,
      .DestCardSlotType = Battle,
      .DestCardSlotIndex = 7,
      .DestCardInfo = SlotContent(Fighter),
      .SrcCardSlotType = Deck,
      .SrcCardSlotIndex = 1,
      .SrcCardInfo = SlotContent(Fighter)});
  EXPECT_TRUE(CanDrag(Cell(7)));

  drag().SwapCard(&Cell(7), &Cell(8));
  EXPECT_FALSE(CanDrag(Cell(7)));
  Receive<S2C_Battle_Zone_Change_State>(BattleGameState::Wait, 2, 15.f, 0);
  ::Battle().ProcessBattleStateCommand();
  EXPECT_TRUE(CanDrag(Cell(7))) << "in the next round, the missing answer no longer blocks the card";
}

TEST_F(CardDrag, RefusesASecondEqualSupportCardAndTheDiscardOfTheLastCharacter) {
  PutCard(Cell(2), Fighter, 2);
  Cell(2).AddSupportCard({Support, 2, 1, E_CARDTYPE::Support});
  const auto drop = [&](Slot& source, Slot* target) {  // without a target, drops the card on the trash can
    source.OnBeginDrag({});
    drag().PointingCard(target ? target : &Cell(7));
    if (!target) drag().TrashCanPointing(drag().TrashCan);  // the trash can covers a cell, so the finger is over both
    drag().DragEnd({});
    return Outcome();
  };
  PutCard(Hand(0), Support, 2);
  EXPECT_EQ(drop(Hand(0), &Cell(2)), TBL::Text("PVP_Alert_HLvSupportCard"));
  EXPECT_EQ(Hand(0).object().parent(), &drag().gridLayoutGroup->object()) << "the refused card is back in the hand";
  EXPECT_EQ(drop(Hand(0), nullptr), "Card_Delete");
  EXPECT_EQ(drop(Cell(2), nullptr), "") << "the player has no other character";
  EXPECT_TRUE(Cell(2).card->object().active());
  PutCard(Hand(3), OtherFighter);
  drag().OnCardPosReset();
  EXPECT_EQ(drop(Cell(2), nullptr), "Card_Delete");
}

TEST_F(CardDrag, CardsCanBeDraggedToTheFieldAndBackToTheHand) {
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), OtherFighter);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  DragAndDrop(Hand(0).object(), Cell(7).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
  const auto swap = LastSwap();
  EXPECT_EQ(swap->DestCardSlotType(), CardSlotType::Battle);
  EXPECT_EQ(swap->DestCardSlotIndex(), 7);
  EXPECT_EQ(swap->SrcCardSlotType(), CardSlotType::Deck);
  EXPECT_EQ(swap->SrcCardSlotIndex(), 0);

  drag().SlotsAwaitingAnswer.clear();
  Hand(0).ResetCardInfo();
  PutCard(Cell(7), Fighter);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  DragAndDrop(Cell(7).object(), Hand(1).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
}

// During a drag, a gap for the dragged card moves through the hand. The gap must not push the target card away from the
// finger.
TEST_F(CardDrag, CardsInTheHandCombineFromEitherSide) {
  for (const auto& [from, to] : {std::pair(0, 2), {2, 0}}) {
    screen().ResetCard();
    drag().SlotsAwaitingAnswer.clear();
    for (const int slot : {0, 1, 2}) {
      PutCard(Hand(slot), slot == 1 ? OtherFighter : Fighter);
      Hand(slot).SetSlotDeck();
    }
    drag().OnCardPosReset();
    RunFrames(2, 0.02f);
    DragAndDrop(Hand(from).object(), Hand(to).object());
    EXPECT_EQ(Outcome(), "Card_Combine") << from << " to " << to;
  }
}

// While a card is dragged over the hand, the hand has a gap where the card would go. An answer to an earlier request
// closes this gap. The player must still be able to drop the card into the hand.
TEST_F(CardDrag, ACardReturnsToTheHandEvenIfAnAnswerArrivesDuringTheDrag) {
  PutCard(Hand(0), Fighter);
  PutCard(Cell(7), OtherFighter);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  const Vector2 hand = ScreenPosition(Hand(0).object());
  engine::Input::Press(ScreenPosition(Cell(7).object()));
  for (int i = 0; i < 2; ++i) {
    engine::Input::Move(hand);
    engine::RunFrame(0.02f);
  }
  Receive<S2C_Battle_Zone_Card_Delete>(1, CardSlotType::Deck, 3, SlotContent(0));
  engine::Input::Release(hand);
  RunFrames(2, 0.02f);
  EXPECT_EQ(Outcome(), "Card_Swap");
}

// If the player takes back two cards before the server answers, the client requests a different slot for each.
TEST_F(CardDrag, CardsTakenBackQuicklyGetDifferentSlots) {
  using enum CardSlotType;
  const auto requested_slot = [this] {
    EXPECT_EQ(Outcome(), "Card_Swap");
    return LastSwap()->DestCardSlotIndex();
  };
  PutCard(Hand(0), Trap);
  PutCard(Hand(1), Util);
  PutCard(Cell(2), Fighter);
  PutCard(Cell(7), OtherFighter);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  DragAndDrop(Cell(2).object(), Hand(0).object());
  const int first = requested_slot();
  DragAndDrop(Cell(7).object(), Hand(1).object());
  const int second = requested_slot();
  EXPECT_NE(first, second);
  Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Deck,
      .DestCardSlotIndex = first,
      .DestCardInfo = SlotContent(Fighter),
      .SrcCardSlotType = Battle,
      .SrcCardSlotIndex = 2,
      .SrcCardInfo = SlotContent(0)});
  Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Deck,
      .DestCardSlotIndex = second,
      .DestCardInfo = SlotContent(OtherFighter),
      .SrcCardSlotType = Battle,
      .SrcCardSlotIndex = 7,
      .SrcCardInfo = SlotContent(0)});
  List<int> hand;
  for (const Ref<Slot>& slot : drag().list) hand.push_back(slot->m_CardInfo.m_iCardID);
  EXPECT_THAT(hand, testing::ElementsAre(Trap, Fighter, OtherFighter, Util));
}

// The server puts a bought card into the first free slot, so the client must request another slot for a card that the
// player takes back from the field.
TEST_F(CardDrag, ACardTakenBackLeavesTheFirstFreeSlotToABoughtCard) {
  PutCard(Hand(0), Trap);
  PutCard(Hand(1), Util);
  PutCard(Cell(2), Fighter);
  PutCard(Cell(7), OtherFighter);
  drag().OnCardPosReset();
  Battle().GetMyBattleUserInfo()->SoulPoint = 300;
  RunFrames(2, 0.02f);
  screen().RequestCardCreate();
  EXPECT_EQ(Outcome(), "Card_Create");
  DragAndDrop(Cell(2).object(), Hand(0).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
  const auto swap = LastSwap();
  EXPECT_NE(swap->DestCardSlotIndex(), 2);

  for (int i = 4; i < 10; ++i) PutCard(Hand(i), Trap);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  DragAndDrop(Cell(7).object(), Hand(0).object());
  EXPECT_EQ(Outcome(), "") << "the last free slot is for the bought card";
  Receive<S2C_Battle_Zone_Card_Create>(1, 0, nullptr);
  Cell(7).OnBeginDrag({});
  drag().NullCardIndex = 0;  // as if the finger were over the hand, and the hand had a gap at this index
  drag().DragEnd({});
  EXPECT_EQ(Outcome(), "Card_Swap") << "the server has refused the purchase, so the slot is free";
}

// Auto-play and the end of the set-up phase end the player's drag. The dragged card must then return to the hand.
TEST_F(CardDrag, AnInterruptedDragPutsTheCardBack) {
  const auto hand = [] {
    List<int> cards;
    for (const SceneObject* child : drag().gridLayoutGroup->object().children())
      cards.push_back(child->Get<Slot>() ? child->Get<Slot>()->m_CardInfo.m_iCardID : 0);
    return cards;
  };
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), OtherFighter);
  PutCard(Hand(2), Trap);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  engine::PointerEvent over_hand;
  over_hand.position = ScreenPosition(Hand(2).object());
  Hand(0).OnBeginDrag(over_hand);
  drag().SwapCard(&Hand(1), &Cell(7));  // auto-play moves another card, which ends the player's drag
  Hand(0).OnDrag(over_hand);
  Hand(0).OnEndDrag(over_hand);
  EXPECT_EQ(Outcome(), "Card_Swap");
  EXPECT_THAT(hand(), testing::ElementsAre(Fighter, Trap));
}

// A slot remembers the place in the hand from which its card was last dragged. The slot's next card must not go there.
TEST_F(CardDrag, ACardThatAutoPlayFailsToMoveKeepsItsPlaceInTheHand) {
  using enum CardSlotType;
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), OtherFighter);
  RunFrames(2, 0.02f);
  DragAndDrop(Hand(0).object(), Cell(7).object());
  Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Battle,
      .DestCardSlotIndex = 7,
      .DestCardInfo = SlotContent(Fighter),
      .SrcCardSlotType = Deck,
      .SrcCardInfo = SlotContent(0)});
  PutCard(Hand(0), Trap);
  const int place = Hand(0).object().SiblingIndex();
  Network().DisconnectLoginServer();
  drag().SwapCard(&Hand(0), &Cell(8));
  EXPECT_EQ(Hand(0).object().SiblingIndex(), place);
}

TEST_F(CardDrag, CardsInTheHandCanBeDraggedWhileABoughtCardArrives) {
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), OtherFighter);
  drag().OnCardPosReset();
  RunFrames(2, 0.02f);
  const auto position = [](int slot) { return engine::WorldPosition(Hand(slot).card->object()); };
  const Vector3 before = position(0);
  Receive<S2C_Battle_Zone_Card_Create>(0, 2, Record<NetworkVeltrane::CardInfo>(Trap, 1, 1));
  RunFrames(5, 0.02f);
  EXPECT_TRUE(engine::AlmostEqual(position(0), before))
      << "the other cards keep their places until the new card flies into the hand";
  DragAndDrop(Hand(0).card->object(), Cell(7).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
  Run(1);
  EXPECT_TRUE(engine::AlmostEqual(position(1), engine::WorldPosition(Hand(1).object())))
      << "then they move to their new places";
}

// The server's answer contains the cards of both slots, also when it refuses the move.
TEST_F(CardDrag, AnAnswerSetsBothSlotsEvenIfTheMoveIsRefused) {
  using enum CardSlotType;
  const SceneObject& hand = drag().gridLayoutGroup->object();
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), OtherFighter);
  drag().SwapCard(&Hand(0), &Cell(7));
  EXPECT_NE(Hand(0).object().parent(), &hand);
  Receive<S2C_Battle_Zone_Card_Swap>({.Result = 1,
      .DestCardSlotType = Battle,
      .DestCardSlotIndex = 7,
      .DestCardInfo = SlotContent(0),
      .SrcCardSlotType = Deck,
      .SrcCardInfo = SlotContent(Fighter)});
  EXPECT_EQ(Hand(0).object().parent(), &hand) << "the refused card is back in the hand";
  EXPECT_FALSE(Cell(7).m_CardInfo.IsValid());

  PutCard(Cell(7), Fighter);
  Hand(5).NullCardIndexCheckReturn = 1;  // the place in the hand where the player dropped the card
  Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Deck,
      .DestCardSlotIndex = 5,
      .DestCardInfo = SlotContent(Fighter),
      .SrcCardSlotType = Battle,
      .SrcCardSlotIndex = 7,
      .SrcCardInfo = SlotContent(0)});
  EXPECT_EQ(Hand(5).object().SiblingIndex(), 1) << "the card goes into the gap";
  EXPECT_FALSE(Cell(7).card->object().active());
}

// If a dropped card were hidden until the server answers, it would vanish for a moment after each drop.
TEST_F(CardDrag, ADroppedCardStaysVisibleUntilTheServerAnswers) {
  using enum CardSlotType;
  // Counts the cards on the screen. The cards of empty slots in the hand are active, too, but lie outside the screen.
  const auto visible_cards = [] {
    int count = 0;
    SceneObject::Root().EachInChildren<Card>([&](const Card& card) {
      count += card.object().Shown() && engine::Device::safe_area.Contains(ScreenPosition(card.object()));
    });
    return count;
  };
  PutCard(Hand(0), Fighter);
  PutCard(Hand(1), OtherFighter);
  RunFrames(2, 0.02f);
  ASSERT_EQ(visible_cards(), 2);
  DragAndDrop(Hand(0).object(), Cell(7).object());
  DragAndDrop(Hand(1).object(), Cell(8).object());
  EXPECT_EQ(visible_cards(), 2);
  Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Battle,
      .DestCardSlotIndex = 7,
      .DestCardInfo = SlotContent(Fighter),
      .SrcCardSlotType = Deck,
      .SrcCardInfo = SlotContent(0)});
  Run(0.5f);
  EXPECT_EQ(visible_cards(), 2);
  Receive<S2C_Battle_Zone_Change_State>(BattleGameState::Wait, 2, 15.f, 0);
  ::Battle().ProcessBattleStateCommand();
  RunFrames(2, 0.02f);
  EXPECT_EQ(visible_cards(), 1)
      << "the server has not confirmed the second move, so the next round no longer shows this card on its cell";
}

TEST_F(CardDrag, ACardCanBeDraggedWhileItFallsOntoItsCellAndIsNotShownTwice) {
  PutCard(Cell(7), Fighter);
  Cell(7).SetSlotEffect(SlotEffectType::Init, nullptr);
  const Vector2 finger = DragAndHold(Cell(7).object(), Cell(8).object());
  EXPECT_EQ(drag().CurSlot, &Cell(7));
  Run(0.5f);
  EXPECT_FALSE(Cell(7).IsCardDrop);
  EXPECT_FALSE(Cell(7).card->object().active());
  engine::Input::Release(finger);
}

TEST_F(CardDrag, ACardThatTheServerMovesDuringADragLeavesItsOldSlot) {
  using enum CardSlotType;
  const auto receive_answer_during_drag = [](Slot& slot, CardSlotType slot_type) {
    PutCard(slot, Fighter);
    slot.OnBeginDrag({});
    Receive<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = Battle,
        .DestCardSlotIndex = 8,
        .DestCardInfo = SlotContent(Fighter),
        .SrcCardSlotType = slot_type,
        .SrcCardSlotIndex = slot.SlotIndex,
        .SrcCardInfo = SlotContent(0)});
    drag().ReleaseCard(false);
  };
  receive_answer_during_drag(Hand(0), Deck);
  receive_answer_during_drag(Cell(7), Battle);
  EXPECT_TRUE(drag().list.empty());
  EXPECT_FALSE(Cell(7).card->object().active());
}

TEST_F(CardDrag, CardsCanBeBoughtAgainShortlyAfterTheAnswer) {
  using Request = C2S_Battle_Zone_Card_Create;
  EXPECT_TRUE(Network().TryBeginRequest<Request>());
  Receive<S2C_Battle_Zone_Card_Create>(1, 0, nullptr);
  // The client must allow the next purchase after a short time, even if the battle has ended by then. Otherwise, the
  // player could not buy any cards in the next battle.
  engine::Scenes::Load("scene_empty");
  Run(0.4f);
  EXPECT_FALSE(Network().CanBeginRequest<Request>());
  Run(0.2f);
  EXPECT_TRUE(Network().CanBeginRequest<Request>());
}

TEST_F(CardDrag, BuyingACardWithAFullHandShowsAMessage) {
  Receive<S2C_Battle_Zone_Card_Create>(static_cast<int>(SERVER_ERROR::CARDEDIT_DECK_FULL), 0, nullptr);
  EXPECT_EQ(Outcome(), "손에 든 카드가 너무 많아요.");
}

TEST_F(CardDrag, AShortTapOpensTheCardsTooltip) {
  PutCard(Hand(0), Fighter);
  RunFrames(2, 0.02f);
  const Vector2 position = ScreenPosition(Hand(0).object());
  engine::Input::Press(position);
  RunFrames(1, 0.02f);
  engine::Input::Release(position);
  EXPECT_FALSE(screen().IsShowCardInfoTooltip());
  RunFrames(6, 0.02f);
  EXPECT_TRUE(screen().IsShowCardInfoTooltip());
}

TEST_F(CardDrag, TrapsShowTheirAreaWithinTheField) {
  drag().SetTrapChecker(E_TARGETRANGETYPE::EightSquare);
  drag().DisplayTrapChecker(0);
  const auto marked = [] {
    List<int> cells;
    for (int i = 0; i < 40; ++i)
      if (screen().SkillCheckerList[i]->image->enabled()) cells.push_back(i);
    return cells;
  };
  EXPECT_THAT(marked(), testing::ElementsAre(0, 1, 5, 6));
  screen().RemoveSkillChecker();
  drag().SetTrapChecker(E_TARGETRANGETYPE::TargetUpperLeftSquare);
  drag().DisplayTrapChecker(12);
  EXPECT_THAT(marked(), testing::ElementsAre(11, 12, 16, 17));
}

}  // namespace
