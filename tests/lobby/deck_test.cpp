// Tests of the deck editor, and of the page that shows a card's new level.
#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_item_info.h"
#include "battle_view/particle_movement.h"
#include "engine/format.h"
#include "lobby/card_level_up_ui.h"
#include "lobby/card_views.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_emoticon.h"
#include "lobby/new_card_info_popup.h"
#include "progression/mastery.h"
#include "protocol/collection_generated.h"
#include "protocol/quest_generated.h"
#include "tests/lobby/screens.h"
#include "ui/common_popup.h"
#include "ui/item_icon.h"
#include "ui/tooltip_manager.h"

using namespace NetworkVeltrane;
using tests::FakeServer;

namespace {

struct DeckTest : tests::Screens {
  FakeServer server;
  List<int> characters, others;  // ids of the character cards, and of all other cards

  void SetUp() override {
    Screens::SetUp();
    User().InitializeCardData();
    User().InitializeEmoticonData();
    User().InitializeAvatarData();
    for (const auto& [id, card] : User().CardDataDic)
      (card->CardType == E_CARDTYPE::Character ? characters : others).push_back(id);
    const List<int> deck_of_characters(characters.begin(), characters.begin() + 8);
    List<int> deck_with_one_character(others.begin(), others.begin() + 7);
    deck_with_one_character.insert(deck_with_one_character.begin(), characters[0]);
    for (const auto& [id, card] : User().CardDataDic) {
      card->CardCount = 1;
      card->CardDataRefresh();
    }
    User().SetUserDeckInfo({deck_with_one_character, deck_of_characters, deck_with_one_character,
        deck_with_one_character, deck_with_one_character, deck_with_one_character});
    Connect(server);
    Open();
  }
  static LobbyDeckInfo& editor() { return *UI().lobbyDeckInfo; }
  static Ref<LobbyCard> Card(int id) { return editor().LobbyCardDic.at(id); }
  // Returns all requests of this type since the test began.
  template <class Message>
  std::vector<FakeServer::Packet> Requests() {
    tests::RunFrames(5, 0.02f);
    return Screens::ReceivedRequests<Message>(server);
  }
  void Replace(const Ref<LobbyCard>& replaced, int card) {
    editor().OnClickUseCard(Card(card));
    editor().OnClickCard(replaced);
  }
};

TEST_F(DeckTest, CardsAreSortedAndMissingOnesHaveTheirOwnList) {
  User().GetCardDataInfo(characters[3])->CardCount = 0;
  User().GetCardDataInfo(characters[5])->Level = 7;
  const auto cards_in = [](const Ref<SceneObject>& list) {
    List<const CardDataInfo*> cards;
    for (const SceneObject* child : list->children()) cards.push_back(child->Get<LobbyCard>()->CardData.get());
    return cards;
  };
  int CardDataInfo::* const first_keys[] = {
      &CardDataInfo::CardRating, &CardDataInfo::Level, &CardDataInfo::CardClassType};
  int CardDataInfo::* const second_keys[] = {
      &CardDataInfo::Level, &CardDataInfo::CardRating, &CardDataInfo::CardRating};
  EXPECT_FALSE(editor().NoneCardTitle->active());
  editor().SetLobbyCardPosition();
  EXPECT_TRUE(editor().NoneCardTitle->active());
  for (int sort = 0; sort < 6; ++sort) {
    SCOPED_TRACE(sort);
    EXPECT_EQ(static_cast<int>(editor().sortOrder), sort);
    const auto key = [&](const CardDataInfo* card) {
      const int first_value = card->*first_keys[sort / 2];
      return std::tuple(sort % 2 ? first_value : -first_value, card->*second_keys[sort / 2], card->CardID);
    };
    EXPECT_TRUE(std::ranges::is_sorted(cards_in(editor().HaveCardList), {}, key));
    EXPECT_EQ(cards_in(editor().NoneCardList).size(), 1);
    editor().OnClickSort();
  }
  EXPECT_EQ(static_cast<int>(editor().sortOrder), 0);
  EXPECT_EQ(*editor().CardCount->text,
      engine::Format(" <color=#0acdf1>{0}</color>/{1}", User().CardDataDic.size() - 1, User().CardDataDic.size()));
}

TEST_F(DeckTest, ASupportCanReplaceEveryCardExceptTheLastCharacter) {
  const int new_support = *std::ranges::find_if(
      std::views::reverse(others), [](int id) { return User().GetCardDataInfo(id)->CardType == E_CARDTYPE::Support; });
  Replace(editor().DeckCardList[0], new_support);
  EXPECT_EQ(Requests<C2S_User_Deck_Update>().size(), 0u);
  EXPECT_TRUE(Popups().IsAnyOpen());
  EXPECT_EQ(Card(new_support)->object().parent(), editor().HaveCardList.get()) << "the card returned to the collection";
  Popups().RemovePopupAll();

  Replace(editor().DeckCardList[1], new_support);
  EXPECT_EQ(Requests<C2S_User_Deck_Update>().size(), 1u);
  // The card to be replaced is in the deck, but the player presses its entry in the collection.
  Replace(Card(others[2]), new_support);
  EXPECT_EQ(Requests<C2S_User_Deck_Update>().size(), 2u);
  EXPECT_EQ(User().GetCurDeckCardList()[1]->CardID, others[0]) << "the deck only changes with the server's answer";
  const auto request = Requests<C2S_User_Deck_Update>().back().Read<C2S_User_Deck_Update>();
  EXPECT_EQ(std::tuple(request->Slot(), request->DeckIndex(), request->CardIndex()), std::tuple(0, 3, new_support));

  List<int> changed{characters[0], new_support};
  changed.insert(changed.end(), others.begin() + 1, others.begin() + 7);
  Receive<S2C_User_Deck_Update>(0, Record<st_deck_info>(0, changed));
  EXPECT_EQ(editor().DeckCardList[1]->CardData->CardID, new_support);
  EXPECT_TRUE(Card(new_support)->IsDeck);
  EXPECT_FALSE(Card(others[0])->IsDeck);
}

TEST_F(DeckTest, AChangeThatArrivesLateAppearsOnTheMasteryPage) {
  User().CreateUserMasteryList();
  UI().SetMasteryUI();
  const Picture& second_card = *UI().MasteryUI->DeckListIcon[1]->Image;
  const std::string old_picture = second_card.sprite;
  List<int> changed{characters[0], others.back()};
  changed.insert(changed.end(), others.begin() + 1, others.begin() + 7);
  Receive<S2C_User_Deck_Update>(0, Record<st_deck_info>(0, changed));
  EXPECT_NE(*second_card.sprite, old_picture);
}

TEST_F(DeckTest, AnUnknownCardIsIgnored) {
  const size_t known = User().CardDataDic.size();
  Receive<S2C_User_Card_Update>(0, Record<st_card_info>(123'456, 1, 1));
  Receive<S2C_User_Card_Update>(0, Record<st_card_info>(characters[1], 4, 9));
  EXPECT_EQ(User().CardDataDic.size(), known);
  EXPECT_EQ(Card(characters[1])->CardData->CardCount, 9);
  EXPECT_EQ(*Card(characters[1])->CardLevelText->text, "<color=#937f7f>Lv</color> 4");
}

TEST_F(DeckTest, AnAnswerDoesNotMoveTheCardThatThePlayerIsPuttingIntoTheDeck) {
  const Ref<LobbyCard> card = Card(others.back());
  editor().OnClickUseCard(card);
  Receive<S2C_User_Deck_Update>(1, nullptr);
  EXPECT_EQ(card->object().parent(), editor().SwapCardPos.get());
  editor().DeckListToggle[1]->Set(true);  // the player switches to the second deck
  EXPECT_FALSE(card->PossibleDrag);
  EXPECT_EQ(User().CurDeckCardIndex, 1);
  EXPECT_EQ(editor().DeckCardList[7]->CardData->CardID, characters[7]);
  EXPECT_EQ(Requests<C2S_User_Deck_Change>().size(), 1u);
}

TEST_F(DeckTest, EscapeAndPageChangesCancelADragIntoTheDeck) {
  ShowPage(PanelHolder::Deck);
  // A sideways swipe leaves this flag set, because the list passes such swipes on to the lobby. Even then, dragging a
  // card must not move the lobby's pages.
  editor().swipe->forParent = true;
  Vector2 slot;
  const auto drag_over_slot = [&] {
    editor().OnClickUseCard(Card(others.back()));
    Run(0.2f);
    const Vector2 start = engine::Input::ScreenCenter(Card(others.back())->object());
    slot = engine::Input::ScreenCenter(editor().DeckCardList[1]->object());
    engine::Input::Press(start);
    for (const float fraction : {0.5f, 1.f}) {
      Run(0.1f);
      engine::Input::Move(start + (slot - start) * fraction);
    }
    Run(0.1f);
    ASSERT_EQ(editor().PointingDeckCard, editor().DeckCardList[1]);
  };
  drag_over_slot();
  UI().OnEscapeKeyDown();
  EXPECT_FALSE(editor().SwapAreaOBJ() || CommonPopup::IsOpenOrQueued());
  engine::Input::Move(slot + Vector2{50, 0});
  Run(0.1f);
  engine::Input::Release(slot);
  EXPECT_TRUE(Requests<C2S_User_Deck_Update>().empty());
  EXPECT_EQ(Card(others.back())->object().parent(), editor().HaveCardList.get());
  EXPECT_FALSE(lobby().isDrag);

  drag_over_slot();
  lobby().DirectSetIndex(PanelHolder::Home, /*keeps_layout=*/false);  // the game calls this when matchmaking begins
  EXPECT_TRUE(Requests<C2S_User_Deck_Update>().empty());
  engine::Input::Release(slot);
}

TEST_F(DeckTest, AnOpenPopupKeepsItsCardWhenTheDeckChanges) {
  editor().OnClickCard(editor().DeckCardList[1]);
  editor().OnClickCardInfo();
  List<int> changed{characters[0], others.back()};
  changed.insert(changed.end(), others.begin() + 1, others.begin() + 7);
  Receive<S2C_User_Deck_Update>(0, Record<st_deck_info>(0, changed));
  UI().cardInfoPopup.As<NewCardInfoPopup>()->OnClickCardUpgrade();
  const auto requests = Requests<C2S_User_Card_Upgrade>();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].Read<C2S_User_Card_Upgrade>()->NCardID(), others[0]);
}

TEST_F(DeckTest, TheTooltipOfACardShowsTheSameValuesAsItsPopup) {
  const auto rare_card =
      std::ranges::find_if(characters, [](int id) { return User().GetCardDataInfo(id)->CardRating > 1; });
  ASSERT_NE(rare_card, characters.end());
  editor().OnClickCard(Card(*rare_card));
  editor().OnClickCardInfo();
  const auto tooltip = TooltipManager::Instance().GetCardTooltip();
  tooltip->SetToolTip(*rare_card, {}, SpriteAlignment::Center);
  EXPECT_EQ(tooltip.As<CardTooltip>()->cardDec->text, UI().cardInfoPopup.As<NewCardInfoPopup>()->Battle_Dec->text);
}

TEST_F(DeckTest, ExperienceOfSeveralLevelUpsIsAddedTogether) {
  const int id = characters[0];
  CardDataInfo& card = *User().GetCardDataInfo(id);
  card.CardCount = 10000;
  card.CardDataRefresh();
  User().m_iGold = 1'000'000;
  editor().OnClickCard(Card(id));
  editor().OnClickCardInfo();
  const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>();
  popup->OnClickCardUpgrade();
  popup->OnClickCardUpgrade();
  EXPECT_EQ(Requests<C2S_User_Card_Upgrade>().size(), 1u);

  constexpr int Gold = 1, Experience = 15;  // item ids
  const int level = card.Level;
  const auto receive_level_up = [&] {
    Receive<S2C_User_Card_Upgrade>(0, Record<st_card_info>(id, 1, 0),
        std::vector{Record<ItemInfo>(Gold, -50), Record<ItemInfo>(Experience, 5)}, 0);
  };
  receive_level_up();
  EXPECT_EQ(card.Level, level + 1);
  EXPECT_EQ(User().m_iGold, 1'000'000 - 50);
  CardLevelUpUI& page = *UI().cardLevelUpUI;
  EXPECT_FALSE(page.Btn->active());
  Run(5);
  EXPECT_TRUE(page.card->active() && page.Btn->active() && page.Info_HP->active());
  page.OnClickCardUpgrade();
  EXPECT_EQ(Requests<C2S_User_Card_Upgrade>().size(), 2u);
  receive_level_up();
  EXPECT_EQ(page.AddEXP, 10);
  page.OnClickLobby();
  page.OnClickLobby();
  EXPECT_TRUE(UI().PreviousScreen->shown()) << "the page must fade out";
  EXPECT_EQ(UI().NowUICanvas, UI().LobbyUICanvas);
  EXPECT_TRUE(WaitUntil([] { return User().m_iEXP == 10; }, 0.05f));

  UI().SetCardLevelUpUI(id, 1, 0, 0);
  EXPECT_EQ(page.AddEXP, 1) << "the experience of the earlier level-ups must not be added again";
  Receive<S2C_User_Card_Upgrade>(3, nullptr, nullptr, 0);
  EXPECT_TRUE(Network().CanBeginRequest<C2S_User_Card_Upgrade>());
}

TEST_F(DeckTest, ExperienceIsKeptWhenABattleClosesTheLevelUpPage) {
  UI().SetCardLevelUpUI(characters[0], 5, 0, 2);
  UI().cardLevelUpUI->OnClickLobby();
  SceneObject::Root().EachInChildren<Effects::ParticleMovement>([](auto& flight) { flight.object().Destroy(); });
  tests::RunFrames(2);
  EXPECT_EQ(User().m_iEXP, 5) << "the battle began while the experience was flying to the lobby's gauge";
  UI().SetCardLevelUpUI(characters[0], 7, 0, 1);
  UI().cardLevelUpUI->object().Destroy();
  EXPECT_EQ(User().m_iEXP, 12);
  EXPECT_EQ(User().m_iMasteryPoint, 3);
}

TEST_F(DeckTest, ALevelUpWithoutExperienceStillAddsMasteryPoints) {
  UI().SetCardLevelUpUI(characters[0], 0, 0, 2);
  UI().cardLevelUpUI->OnClickLobby();
  EXPECT_TRUE(WaitUntil([] { return User().m_iMasteryPoint == 2; }, 0.05f));
  EXPECT_EQ(User().UnshownMasteryPoints, 0);
}

// Returns for each bonus of the card whether it improves from `level` to the next level.
static List<bool> ImprovedBonuses(int id, int level) {
  List<bool> improved;
  for (const int bonus : TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(id, 1, level))->List)
    improved.push_back(TBL::PLUSSTATSDATA_TABLE::FindById(bonus)->ApplyNext != "0");
  return improved;
}

TEST_F(DeckTest, ImprovedValuesAppearOneByOneWithoutTheUnchangedOnes) {
  constexpr int Level = 3;
  const auto id = std::ranges::find_if(
      characters, [](int card) { return std::ranges::count(ImprovedBonuses(card, Level - 1), false) > 0; });
  ASSERT_NE(id, characters.end());
  User().GetCardDataInfo(*id)->Level = Level;
  UI().SetCardLevelUpUI(*id, 1, 0, 0);
  const CardLevelUpUI& page = *UI().cardLevelUpUI;
  List<Ref<SceneObject>> rows{page.Info_HP, page.Info_ATTACK, page.Info_DEFFENCE, page.Info_ATTACKSPEED};
  rows.insert(rows.end(), page.ETC.begin(), page.ETC.end());
  const auto shown_row_count = [&] { return std::ranges::count_if(rows, &SceneObject::active); };
  ASSERT_TRUE(WaitUntil([&] { return shown_row_count() == 1; }, 0.05f));
  // Every 0.3 seconds, another row appears, and after the last row, the button.
  for (std::ptrdiff_t expected_visible_count = 2; !page.Btn->active(); ++expected_visible_count) {
    Run(0.3f);
    EXPECT_EQ(shown_row_count() + page.Btn->active(), expected_visible_count);
  }
  const List<bool> improved = ImprovedBonuses(*id, Level - 1);
  for (size_t i = 0; i < improved.size(); ++i) EXPECT_EQ(page.ETC[i]->active(), improved[i]);
}

// The deck editor stays open behind other pages. So it must also show items that the player receives on those pages.
TEST_F(DeckTest, AnEmoticonReceivedOnAnotherPageMovesToTheOwnedEmoticons) {
  constexpr int Emoticon = 7000011;
  editor().ClickEmoticon();
  tests::RunFrames(2);
  const auto list = [&] { return Ref(editor().LobbyEmoticonDic.at(Emoticon)->object().parent()); };
  ASSERT_EQ(list(), editor().NoneEmoticonList);
  Receive<S2C_User_SeasonPass_Get>({.StChangedSeasonPassInfo = Record<SeasonPassInfo>(4, 1, 0),
      .StChangedItemInfoList = std::vector{Record<ItemInfo>(Emoticon, 1)}});
  EXPECT_EQ(list(), editor().HaveEmoticonList);
}

TEST_F(DeckTest, EmoticonsAndAvatarsChangeWhenTheServerAnswers) {
  for (const auto& [id, emoticon] : User().EmoticonDataDic) emoticon->IsHaved = true;
  editor().swipe->SetVerticalPosition(0);
  editor().ClickEmoticon();
  EXPECT_FLOAT_EQ(editor().swipe->position().y, 1) << "each tab opens scrolled to the top";
  tests::RunFrames(3);
  const int old_emoticon = User().UsedEmoticonList[2]->EmoticonID,
            new_emoticon = User().EmoticonDataDic.rbegin()->first;
  editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(new_emoticon));
  editor().OnClickUseEmoticon();
  editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(old_emoticon));
  EXPECT_EQ(Requests<C2S_User_Emoticon_SetUse>().size(), 1u);
  EXPECT_EQ(editor().UsedEmoticonList[2]->EmoticonData->EmoticonID, old_emoticon);
  Receive<S2C_User_Emoticon_SetUse>(
      0, Record<EmoticonInfo>(new_emoticon, 3, 0), Record<EmoticonInfo>(old_emoticon, 0, 0));
  EXPECT_EQ(editor().UsedEmoticonList[2]->EmoticonData->EmoticonID, new_emoticon);

  auto& avatars = User().AvatarInfoDic;
  const int old_avatar = avatars.begin()->first, new_avatar = avatars.rbegin()->first;
  for (const auto& [id, avatar] : avatars) {
    avatar->IsHaved = true;
    avatar->IsUsed = id == old_avatar;
  }
  editor().ClickNollo();
  editor().OnClickAvatar(editor().LobbyAvatarDic.at(new_avatar));
  editor().OnClickAvatarUse();
  EXPECT_EQ(Requests<C2S_User_Avatar_Change>().size(), 1u);
  EXPECT_TRUE(avatars.at(old_avatar)->IsUsed);
  Receive<S2C_User_Avatar_Change>(0, 123);  // an avatar that this client doesn't know
  Receive<S2C_User_Avatar_Change>(0, new_avatar);
  EXPECT_TRUE(avatars.at(new_avatar)->IsUsed && !avatars.at(old_avatar)->IsUsed);
  EXPECT_EQ(User().CurAvatarID, new_avatar);
  lobby().object().Destroy();  // this also happens when a battle begins
  Receive<S2C_User_Avatar_Change>(0, old_avatar);
  EXPECT_EQ(User().CurAvatarID, old_avatar);
}

TEST_F(DeckTest, EmoticonsChosenInARowReplaceEachOther) {
  for (const auto& [id, emoticon] : User().EmoticonDataDic) emoticon->IsHaved = true;
  editor().ClickEmoticon();
  tests::RunFrames(3);
  const int original = User().UsedEmoticonList[2]->EmoticonID;
  const auto last = User().EmoticonDataDic.rbegin();
  const int first_choice = last->first, second_choice = std::next(last)->first;
  const auto choose = [&](int chosen) {
    editor().OnClickUseEmoticon(editor().LobbyEmoticonDic.at(chosen));
    editor().OnClickEmoticon(editor().UsedEmoticonList[2]);
  };
  choose(first_choice);
  choose(first_choice);  // sends no second request
  choose(second_choice);
  Receive<S2C_User_Emoticon_SetUse>(0, Record<EmoticonInfo>(first_choice, 3, 0), Record<EmoticonInfo>(original, 0, 0));
  Receive<S2C_User_Emoticon_SetUse>(
      0, Record<EmoticonInfo>(second_choice, 3, 0), Record<EmoticonInfo>(first_choice, 0, 0));
  choose(original);
  List<std::pair<int, int>> requests;
  for (const FakeServer::Packet& packet : Requests<C2S_User_Emoticon_SetUse>()) {
    const auto request = packet.Read<C2S_User_Emoticon_SetUse>();
    requests.emplace_back(request->NSourceID(), request->NTargetID());
  }
  EXPECT_EQ(requests,
      (List<std::pair<int, int>>{{first_choice, original}, {second_choice, first_choice}, {original, second_choice}}));
}

// A name can have 20 bytes, or 30 if it contains Korean letters, which have 3 bytes each.
TEST_F(DeckTest, LongDeckNamesAreCutBetweenCharacters) {
  for (const auto& [typed, shortened] :
      std::initializer_list<std::pair<const char*, const char*>>{{"The Long March of Quills", "The Long March of Qu"},
          {"가나다라마바사아자차카", "가나다라마바사아자차"}, {"A가나다라마바사아자차", "A가나다라마바사아자"},
          {"\u3164 ", "A가나다라마바사아자"}}) {  // this name looks empty, so it is refused and the old name stays
    UI().ShowDeckNameChangePopup(DeckType::Card);
    UI().DeckNameChangePopup->NewDeckNameInputField->Set(typed);
    UI().DeckNameChangePopup->OnClickDeckNameChange();
    EXPECT_EQ(User().GetCurDeckName(), shortened);
    EXPECT_EQ(*editor().DeckNameText->text, shortened);
    Run(0.5f);
  }
}

}  // namespace
