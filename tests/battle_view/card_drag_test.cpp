#include "account/account_requests.h"
#include "battle_view/card.h"
#include "battle_view/skill_effects.h"
#include "engine/input.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "tests/battle_view/battle_fixture.h"
#include "ui/ticker.h"

using namespace NetworkVeltrane;
using namespace tests;

namespace {

struct CardDrag : BattleScreen {
  Peer peer;

  void Begin(BattleZoneType zone = BattleZoneType::PVP_Matching, BattleLocationType side = BattleLocationType::South) {
    EnterBattle(zone, side);
    Connect(peer);
    Battle().m_bDrawCardEffectComplete = true;
    screen().UIWorldSlotPanel->SetActive(true);
    screen().TouchBlock->SetShown(false);
    Frames(2, 0.02f);
  }
  // The content of a slot, as the server's answers describe it. 0 stands for an empty slot.
  static Record<BattleCardInfo> Held(int id) {
    return Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(id, 1, 1), nullptr);
  }
  // The request that the client has sent since the last call, or the message that the player reads instead.
  std::string Outcome() {
    for (const Ref<Ticker>& ticker : Popups().TickerList)
      if (ticker->object().active()) return ticker->Disable(), *ticker->text->text;
    SendUserTutorialUpdate(++marks_);  // marks the end: it arrives after the request
    const std::string mark = "C2S_User_Tutorial_Update";
    std::string names;
    Until([&] {
      names = peer.Names();
      return names.size() > read_ && names.ends_with(mark);
    });
    std::string asked = names.substr(read_, names.size() - read_ - mark.size());
    read_ = names.size();
    std::erase(asked, ' ');
    return asked.starts_with("C2S_Battle_Zone_") ? asked.substr(16) : asked;
  }
  void SetUp() override {
    BattleScreen::SetUp();
    Begin();
    read_ = peer.Names().size();
  }

 private:
  size_t read_ = 0;
  int marks_ = 0;
};

TEST_F(CardDrag, ADropAsksForOneThingOrSaysWhyNot) {
  constexpr int Mine = 2, Enemys = 37;
  const auto text = [](const char* key) { return TBL::Text(key); };
  const struct {
    const char* what;
    int card, grade;
    int there, there_grade;  // 0 for no card
    int cell;                // below 0: another card of the hand
    std::string outcome;
  } cases[] = {
      {"a character is placed", Fighter, 1, 0, 0, Mine, "Card_Swap"},
      {"and changes places with another one", Fighter, 1, Archer, 1, Mine, "Card_Swap"},
      {"with one of another grade, too", Fighter, 1, Fighter, 2, Mine, "Card_Swap"},
      {"it joins its like", Fighter, 2, Fighter, 2, Mine, "Card_Combine"},
      {"in the hand as well", Fighter, 2, Fighter, 2, -1, "Card_Combine"},
      {"where others make no way", Fighter, 2, Archer, 2, -1, ""},
      {"nothing is above the highest grade", Fighter, 5, Fighter, 5, Mine, "Card_Swap"},
      {"a support needs a character", Support, 1, 0, 0, Mine, text("Ingame_Error0003")},
      {"to which it goes", Support, 1, Fighter, 3, Mine, "Card_AddSupport"},
      {"an upgrade needs one of its grade", Upgrade, 1, Fighter, 2, Mine, text("Ingame_Error0005")},
      {"which can get better", Upgrade, 5, Fighter, 5, Mine, text("Ingame_Error0005")},
      {"then it is used", Upgrade, 2, Fighter, 2, Mine, "Card_AddSupport"},
      {"also in the hand", Upgrade, 2, Fighter, 2, -1, "Card_AddSupport"},
      {"a trap lies anywhere", Trap, 1, 0, 0, Enemys, "Placement_BattleTrap"},
      {"a utility too", Util, 1, 0, 0, Enemys, "Placement_UtilCard"},
      {"nobody else goes to the enemy", Fighter, 1, 0, 0, Enemys, ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    screen().ResetCard();
    Put(Hand(0), one.card, one.grade);
    Slot& target = one.cell < 0 ? Hand(1) : Cell(one.cell);
    if (one.there) Put(target, one.there, one.there_grade);
    Hand(0).OnBeginDrag({});
    drag().PointingCard(&target);
    drag().DragEnd({});
    EXPECT_EQ(Outcome(), one.outcome);
    EXPECT_FALSE(drag().CurSlot);
  }
}

TEST_F(CardDrag, SupportsAreNotWastedAndTheLastCharacterStays) {
  Put(Cell(2), Fighter, 2);
  Cell(2).AddSupportCard({Support, 2, 1, E_CARDTYPE::Support});
  const auto drop = [&](Slot& from, Slot* to) {
    from.OnBeginDrag({});
    drag().PointingCard(to ? to : &Cell(7));
    if (!to) drag().TrashCanPointing(drag().TrashCan);  // the trash can lies over everything
    drag().DragEnd({});
    return Outcome();
  };
  Put(Hand(0), Support, 2);
  EXPECT_EQ(drop(Hand(0), &Cell(2)), TBL::Text("PVP_Alert_HLvSupportCard"));
  EXPECT_EQ(Hand(0).object().parent(), &drag().gridLayoutGroup->object()) << "it is back in the hand";
  EXPECT_EQ(drop(Hand(0), nullptr), "Card_Delete");
  EXPECT_EQ(drop(Cell(2), nullptr), "") << "nobody else could fight";
  EXPECT_TRUE(Cell(2).card->object().active());
  Put(Hand(3), Archer);
  drag().OnCardPosReset();
  EXPECT_EQ(drop(Cell(2), nullptr), "Card_Delete");
}

// Drags with a finger from the hand to the place on the screen where the cell is seen.
TEST_F(CardDrag, AFingerPlacesACardAndTakesItBack) {
  Put(Hand(0), Fighter);
  Put(Hand(1), Archer);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  Carry(Hand(0).object(), Cell(7).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
  const auto swap = peer.Received()[peer.Received().size() - 2].Read<C2S_Battle_Zone_Card_Swap>();
  EXPECT_EQ(swap->DestCardSlotType(), CardSlotType::Battle);
  EXPECT_EQ(swap->DestCardSlotIndex(), 7);
  EXPECT_EQ(swap->SrcCardSlotType(), CardSlotType::Deck);
  EXPECT_EQ(swap->SrcCardSlotIndex(), 0);

  Hand(0).ResetCardInfo();
  Put(Cell(7), Fighter);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  Carry(Cell(7).object(), Hand(1).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
}

// The target must not slip away below the finger, whichever side the card comes from.
TEST_F(CardDrag, AFingerJoinsCardsOfTheHandFromEitherSide) {
  for (const auto& [from, to] : {std::pair(0, 2), {2, 0}}) {
    screen().ResetCard();
    for (const int hand : {0, 1, 2}) {
      Put(Hand(hand), hand == 1 ? Archer : Fighter);
      Hand(hand).SetSlotDeck();
    }
    drag().OnCardPosReset();
    Frames(2, 0.02f);
    Carry(Hand(from).object(), Hand(to).object());
    EXPECT_EQ(Outcome(), "Card_Combine") << from << " to " << to;
  }
}

// The answer to another request makes the hand close its gap, where the held card would go.
TEST_F(CardDrag, ACardThatIsHeldOverTheHandIsTakenBackWhateverArrives) {
  Put(Hand(0), Fighter);
  Put(Cell(7), Archer);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  const auto seen = [](const SceneObject& slot) {
    return slot.GetInParent<Canvas>()->ToScreen(engine::WorldPosition(slot));
  };
  const Vector2 hand = seen(Hand(0).object());
  engine::Input::Press(seen(Cell(7).object()));
  for (int i = 0; i < 2; ++i) {
    engine::Input::Move(hand);
    engine::RunFrame(0.02f);
  }
  Receive<S2C_Battle_Zone_Card_Delete>(1, CardSlotType::Deck, 3, Held(0));
  engine::Input::Release(hand);
  Frames(2, 0.02f);
  EXPECT_EQ(Outcome(), "Card_Swap");
}

// Each card asks for another slot, even if the first answer has not come yet, and lands where it was dropped.
TEST_F(CardDrag, CardsThatAreTakenBackQuicklyGoTheirOwnWays) {
  using enum CardSlotType;
  const auto asked = [this] {
    EXPECT_EQ(Outcome(), "Card_Swap");
    return peer.Received()[peer.Received().size() - 2].Read<C2S_Battle_Zone_Card_Swap>()->DestCardSlotIndex();
  };
  Put(Hand(0), Trap);
  Put(Hand(1), Util);
  Put(Cell(2), Fighter);
  Put(Cell(7), Archer);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  Carry(Cell(2).object(), Hand(0).object());
  const int first = asked();
  Carry(Cell(7).object(), Hand(1).object());
  const int second = asked();
  EXPECT_NE(first, second);
  Receive<S2C_Battle_Zone_Card_Swap>(0, Deck, first, Held(Fighter), Battle, 2, Held(0));
  Receive<S2C_Battle_Zone_Card_Swap>(0, Deck, second, Held(Archer), Battle, 7, Held(0));
  List<int> hand;
  for (const Ref<Slot>& slot : drag().list) hand.push_back(slot->m_CardInfo.m_iCardID);
  EXPECT_THAT(hand, testing::ElementsAre(Trap, Fighter, Archer, Util));
}

// The server puts a bought card into the first free slot, so the card that is taken back must ask for another one.
TEST_F(CardDrag, ACardThatIsTakenBackLeavesRoomForTheOneJustBought) {
  Put(Hand(0), Trap);
  Put(Hand(1), Util);
  Put(Cell(2), Fighter);
  Put(Cell(7), Archer);
  drag().OnCardPosReset();
  Battle().GetMyBattleUserInfo()->SoulPoint = 300;
  Frames(2, 0.02f);
  screen().RequestCardCreate();
  EXPECT_EQ(Outcome(), "Card_Create");
  Carry(Cell(2).object(), Hand(0).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
  const auto swap = peer.Received()[peer.Received().size() - 2].Read<C2S_Battle_Zone_Card_Swap>();
  EXPECT_NE(swap->DestCardSlotIndex(), 2);

  for (int i = 4; i < 10; ++i) Put(Hand(i), Trap);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  Carry(Cell(7).object(), Hand(0).object());
  EXPECT_EQ(Outcome(), "") << "there is room for one card only";
}

// Auto-play, or the end of the set-up, may take the card away while the player holds it.
TEST_F(CardDrag, ACardThatIsTakenFromTheFingerGoesBackToItsPlace) {
  const auto hand = [] {
    List<int> cards;
    for (const SceneObject* child : drag().gridLayoutGroup->object().children())
      cards.push_back(child->Get<Slot>() ? child->Get<Slot>()->m_CardInfo.m_iCardID : 0);
    return cards;
  };
  Put(Hand(0), Fighter);
  Put(Hand(1), Archer);
  Put(Hand(2), Trap);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  const SceneObject& last = Hand(2).object();
  engine::PointerEvent over_hand;
  over_hand.position = last.GetInParent<Canvas>()->ToScreen(engine::WorldPosition(last));
  Hand(0).OnBeginDrag(over_hand);
  drag().SwapCard(&Hand(1), &Cell(7));
  Hand(0).OnDrag(over_hand);
  Hand(0).OnEndDrag(over_hand);
  EXPECT_EQ(Outcome(), "Card_Swap");
  EXPECT_THAT(hand(), testing::ElementsAre(Fighter, Trap));
}

TEST_F(CardDrag, TheHandCanBePlayedWhileABoughtCardComes) {
  Put(Hand(0), Fighter);
  Put(Hand(1), Archer);
  drag().OnCardPosReset();
  Frames(2, 0.02f);
  const auto place = [](int hand) { return engine::WorldPosition(Hand(hand).card->object()); };
  const Vector3 before = place(0);
  Receive<S2C_Battle_Zone_Card_Create>(0, 2, Record<NetworkVeltrane::CardInfo>(Trap, 1, 1));
  Frames(5, 0.02f);
  EXPECT_TRUE(engine::Near(place(0), before)) << "the others wait where they were";
  Carry(Hand(0).card->object(), Cell(7).object());
  EXPECT_EQ(Outcome(), "Card_Swap");
  Run(1);
  EXPECT_TRUE(engine::Near(place(1), engine::WorldPosition(Hand(1).object()))) << "and then make room";
}

// Cards lie where the server's answer puts them, also when it refuses the move.
TEST_F(CardDrag, AnswersPutTheCardsInTheirPlaces) {
  using enum CardSlotType;
  const SceneObject& hand = drag().gridLayoutGroup->object();
  Put(Hand(0), Fighter);
  Put(Hand(1), Archer);
  drag().SwapCard(&Hand(0), &Cell(7));
  EXPECT_NE(Hand(0).object().parent(), &hand);
  Receive<S2C_Battle_Zone_Card_Swap>(1, Battle, 7, Held(0), Deck, 0, Held(Fighter));
  EXPECT_EQ(Hand(0).object().parent(), &hand) << "refused";
  EXPECT_FALSE(Cell(7).m_CardInfo.IsValid());

  Put(Cell(7), Fighter);
  Hand(5).NullCardIndexCheckReturn = 1;
  Receive<S2C_Battle_Zone_Card_Swap>(0, Deck, 5, Held(Fighter), Battle, 7, Held(0));
  EXPECT_EQ(Hand(5).object().SiblingIndex(), 1) << "into the gap";
  EXPECT_FALSE(Cell(7).card->object().active());
}

TEST_F(CardDrag, ACardThatIsTakenUpBeforeItLandsIsSeenOnce) {
  Put(Cell(7), Fighter);
  Cell(7).SetSlotEffect(SlotEffectType::Init, nullptr);
  Cell(7).OnBeginDrag({});
  Run(0.5f);
  EXPECT_FALSE(Cell(7).IsCardDrop);
  EXPECT_FALSE(Cell(7).card->object().active());
}

TEST_F(CardDrag, ACardWhoseMoveIsAnsweredWhileItIsTakenUpAgainLeavesNoneBehind) {
  using enum CardSlotType;
  const auto move = [](Slot& slot, CardSlotType kind) {
    Put(slot, Fighter);
    slot.OnBeginDrag({});
    Receive<S2C_Battle_Zone_Card_Swap>(0, Battle, 8, Held(Fighter), kind, slot.SlotIndex, Held(0));
    drag().ReleaseCard(false);
  };
  move(Hand(0), Deck);
  move(Cell(7), Battle);
  EXPECT_TRUE(drag().list.empty());
  EXPECT_FALSE(Cell(7).card->object().active());
}

TEST_F(CardDrag, CardsCanBeBoughtAgainSoonAfterTheAnswer) {
  using Request = C2S_Battle_Zone_Card_Create;
  EXPECT_TRUE(Network().PassGate<Request>());
  Receive<S2C_Battle_Zone_Card_Create>(1, 0, nullptr);
  engine::Scenes::Load("scene_empty");  // the battle may be over by then
  Run(0.4f);
  EXPECT_FALSE(Network().IsGateOpen<Request>());
  Run(0.2f);
  EXPECT_TRUE(Network().IsGateOpen<Request>());
}

TEST_F(CardDrag, WhoseHandIsFullReadsWhyNoCardComes) {
  Receive<S2C_Battle_Zone_Card_Create>(static_cast<int>(SERVER_ERROR::CARDEDIT_DECK_FULL), 0, nullptr);
  EXPECT_EQ(Outcome(), "손에 든 카드가 너무 많아요.");
}

TEST_F(CardDrag, AShortTapTellsAboutACard) {
  Put(Hand(0), Fighter);
  Frames(2, 0.02f);
  const SceneObject& card = Hand(0).object();
  const Vector2 place = card.GetInParent<Canvas>()->ToScreen(engine::WorldPosition(card));
  engine::Input::Press(place);
  Frames(1, 0.02f);
  engine::Input::Release(place);
  EXPECT_FALSE(screen().IsShowCardInfoTooltip());
  Frames(6, 0.02f);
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
