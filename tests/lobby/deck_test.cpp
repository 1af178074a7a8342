// The deck editor, and levelling a card up.
#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_item_info.h"
#include "battle_view/particle_movement.h"
#include "engine/format.h"
#include "lobby/card_level_up_ui.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_emoticon.h"
#include "lobby/new_card_info_popup.h"
#include "protocol/collection_generated.h"
#include "protocol/quest_generated.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;
using tests::Peer;

namespace {

struct DeckTest : tests::Screens {
  Peer peer;
  List<int> characters, supports;

  void SetUp() override {
    Screens::SetUp();
    User().InitializeCardData();
    User().InitializeEmoticonData();
    User().InitializeAvatarData();
    for (const auto& [id, card] : User().CardDataDic)
      (card->CardType == E_CARDTYPE::Character ? characters : supports).push_back(id);
    List<int> first{characters[0]}, second(characters.begin(), characters.begin() + 8);
    first.insert(first.end(), supports.begin(), supports.begin() + 7);
    for (const auto& [id, card] : User().CardDataDic) {
      card->CardCount = 1;
      card->CardDataRefresh();
    }
    User().SetUserDeckInfo({first, second, first, first, first, first});
    Connect(peer);
    Open();
  }
  static LobbyDeckInfo& editor() { return *UI().lobbyDeckInfo; }
  static Ref<LobbyCard> Card(int id) { return editor().LobbyCardDic.at(id); }
  template <class Message>
  std::vector<Peer::Packet> Asked() {
    tests::Frames(5, 0.02f);
    return Screens::Asked<Message>(peer);
  }
  void Put(int chosen, const Ref<LobbyCard>& over) {
    editor().OnClickUseCard(Card(chosen));
    editor().OnClickCard(over);
  }
};

TEST_F(DeckTest, CardsStandInTheChosenOrderAndThoseNotOwnedBehind) {
  User().GetCardDataInfo(characters[3])->CardCount = 0;
  User().GetCardDataInfo(characters[5])->Level = 7;
  const auto order = [](const Ref<SceneObject>& list) {
    List<const CardDataInfo*> cards;
    for (const SceneObject* child : list->children()) cards.push_back(child->Get<LobbyCard>()->CardData.get());
    return cards;
  };
  int CardDataInfo::* const first[] = {&CardDataInfo::CardRating, &CardDataInfo::Level, &CardDataInfo::CardClassType};
  int CardDataInfo::* const second[] = {&CardDataInfo::Level, &CardDataInfo::CardRating, &CardDataInfo::CardRating};
  editor().SetLobbyCardPosition();
  for (int sort = 0; sort < 6; ++sort) {
    SCOPED_TRACE(sort);
    EXPECT_EQ(static_cast<int>(editor().sortOrder), sort);
    const auto key = [&](const CardDataInfo* card) {
      const int leading = card->*first[sort / 2];
      return std::tuple(sort % 2 ? leading : -leading, card->*second[sort / 2], card->CardID);
    };
    EXPECT_TRUE(std::ranges::is_sorted(order(editor().HaveCardList), {}, key));
    EXPECT_EQ(order(editor().NoneCardList).size(), 1);
    editor().OnClickSort();
  }
  EXPECT_EQ(static_cast<int>(editor().sortOrder), 0);
  EXPECT_EQ(*editor().CardCount->text,
      engine::Format(" <color=#0acdf1>{0}</color>/{1}", User().CardDataDic.size() - 1, User().CardDataDic.size()));
}

TEST_F(DeckTest, OnlyASupportIsRefusedInPlaceOfTheLastCharacter) {
  const int outside = *std::ranges::find_if(std::views::reverse(supports),
      [](int id) { return User().GetCardDataInfo(id)->CardType == E_CARDTYPE::Support; });
  Put(outside, editor().DeckCardList[0]);
  EXPECT_EQ(Asked<C2S_User_Deck_Update>().size(), 0u);
  EXPECT_TRUE(Popups().IsAnyOpen());
  EXPECT_EQ(&Card(outside)->object().parent()->children(), &editor().HaveCardList->children()) << "it went back";
  Popups().RemovePopupAll();

  Put(outside, editor().DeckCardList[1]);
  EXPECT_EQ(Asked<C2S_User_Deck_Update>().size(), 1u);
  Put(outside, Card(supports[2]));  // touches the card in the collection, though the deck has it
  EXPECT_EQ(Asked<C2S_User_Deck_Update>().size(), 2u);
  EXPECT_EQ(User().GetCurDeckCardList()[1]->CardID, supports[0]) << "the server decides";
  const auto request = Asked<C2S_User_Deck_Update>().back().Read<C2S_User_Deck_Update>();
  EXPECT_EQ(std::tuple(request->Slot(), request->DeckIndex(), request->CardIndex()), std::tuple(0, 3, outside));

  List<int> changed{characters[0], outside};
  changed.insert(changed.end(), supports.begin() + 1, supports.begin() + 7);
  Receive<S2C_User_Deck_Update>(0, Record<st_deck_info>(0, changed));
  EXPECT_EQ(editor().DeckCardList[1]->CardData->CardID, outside);
  EXPECT_TRUE(Card(outside)->IsDeck);
  EXPECT_FALSE(Card(supports[0])->IsDeck);
}

TEST_F(DeckTest, ACardThatThisClientDoesNotKnowChangesNothing) {
  const size_t known = User().CardDataDic.size();
  Receive<S2C_User_Card_Update>(0, Record<st_card_info>(123'456, 1, 1));
  Receive<S2C_User_Card_Update>(0, Record<st_card_info>(characters[1], 4, 9));
  EXPECT_EQ(User().CardDataDic.size(), known);
  EXPECT_EQ(Card(characters[1])->CardData->CardCount, 9);
  EXPECT_EQ(*Card(characters[1])->CardLevelText->text, "<color=#937f7f>Lv</color> 4");
}

TEST_F(DeckTest, AnAnswerLeavesTheHeldCardInThePlayersHand) {
  const Ref<LobbyCard> held = Card(supports.back());
  editor().OnClickUseCard(held);
  Receive<S2C_User_Deck_Update>(1, nullptr);
  EXPECT_EQ(held->object().parent(), editor().SwapCardPos.get());
  editor().DeckListToggle[1]->Set(true);  // another deck
  EXPECT_FALSE(held->PossibleDrag);
  EXPECT_EQ(User().CurDeckCardIndex, 1);
  EXPECT_EQ(editor().DeckCardList[7]->CardData->CardID, characters[7]);
  EXPECT_EQ(Asked<C2S_User_Deck_Change>().size(), 1u);
}

TEST_F(DeckTest, ALevelUpIsCelebratedAndPaidIntoTheLobbyTogether) {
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
  EXPECT_EQ(Asked<C2S_User_Card_Upgrade>().size(), 1u);

  const int level = card.Level;
  const auto answer = [&] {
    Receive<S2C_User_Card_Upgrade>(
        0, Record<st_card_info>(id, 1, 0), std::vector{Record<ItemInfo>(1, -50), Record<ItemInfo>(15, 5)}, 0);
  };
  answer();
  EXPECT_EQ(card.Level, level + 1);
  EXPECT_EQ(User().m_iGold, 1'000'000 - 50);
  CardLevelUpUI& page = *UI().cardLevelUpUI;
  EXPECT_FALSE(page.Btn->active());
  Run(5);
  EXPECT_TRUE(page.card->active() && page.Btn->active() && page.Info_HP->active());
  page.OnClickCardUpgrade();
  EXPECT_EQ(Asked<C2S_User_Card_Upgrade>().size(), 2u);
  answer();
  EXPECT_EQ(page.AddEXP, 10);
  page.OnClickLobby();
  page.OnClickLobby();
  EXPECT_TRUE(UI().LastLook->shown()) << "it was gone from one frame to the next";
  EXPECT_EQ(UI().NowUICanvas, UI().LobbyUICanvas);
  EXPECT_TRUE(Until([] { return User().m_iEXP == 10; }, 0.05f));

  UI().SetCardLevelUpUI(id, 1, 0, 0);
  EXPECT_EQ(page.AddEXP, 1) << "shown anew";
  Receive<S2C_User_Card_Upgrade>(3, nullptr, nullptr, 0);
  EXPECT_TRUE(Network().IsEnableSendPacket(3, 54));
}

TEST_F(DeckTest, ABattleThatBeginsMeanwhileTakesNoExperience) {
  UI().SetCardLevelUpUI(characters[0], 5, 0, 2);
  UI().cardLevelUpUI->OnClickLobby();
  SceneObject::Root().EachInChildren<Effects::ParticleMovement>([](auto& flight) { flight.object().Destroy(); });
  tests::Frames(2);
  EXPECT_EQ(User().m_iEXP, 5) << "on its way to the counter";
  UI().SetCardLevelUpUI(characters[0], 7, 0, 1);
  UI().cardLevelUpUI->object().Destroy();
  EXPECT_EQ(User().m_iEXP, 12);
  EXPECT_EQ(User().m_iMasteryPoint, 3);
}

TEST_F(DeckTest, ALevelCanBringOnlyMasteryPoints) {
  UI().SetCardLevelUpUI(characters[0], 0, 0, 2);
  UI().cardLevelUpUI->OnClickLobby();
  EXPECT_TRUE(Until([] { return User().m_iMasteryPoint == 2; }, 0.05f));
  EXPECT_EQ(User().UnshownMasteryPoints, 0);
}

// For each bonus of the card, whether the next level raises it.
static List<bool> Grows(int id, int level) {
  List<bool> grows;
  for (const int bonus : TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(id, 1, level))->List)
    grows.push_back(TBL::PLUSSTATSDATA_TABLE::FindById(bonus)->ApplyNext != "0");
  return grows;
}

TEST_F(DeckTest, WhatALevelBringsAppearsOneByOneWithoutAGapForWhatStays) {
  constexpr int Level = 3;
  const auto id =
      std::ranges::find_if(characters, [](int card) { return std::ranges::count(Grows(card, Level - 1), false) > 0; });
  ASSERT_NE(id, characters.end());
  User().GetCardDataInfo(*id)->Level = Level;
  UI().SetCardLevelUpUI(*id, 1, 0, 0);
  const CardLevelUpUI& page = *UI().cardLevelUpUI;
  List<Ref<SceneObject>> rows{page.Info_HP, page.Info_ATTACK, page.Info_DEFFENCE, page.Info_ATTACKSPEED};
  rows.insert(rows.end(), page.ETC.begin(), page.ETC.end());
  const auto shown = [&] { return std::ranges::count_if(rows, &SceneObject::active); };
  ASSERT_TRUE(Until([&] { return shown() == 1; }, 0.05f));
  for (std::ptrdiff_t row = 2; !page.Btn->active(); ++row) {
    Run(0.3f);
    EXPECT_EQ(shown() + page.Btn->active(), row);
  }
  const List<bool> grows = Grows(*id, Level - 1);
  for (size_t i = 0; i < grows.size(); ++i) EXPECT_EQ(page.ETC[i]->active(), grows[i]);
}

// The editor stays open behind other pages, so it must follow changes that are made there.
TEST_F(DeckTest, WhatIsGivenElsewhereLiesAmongTheOwned) {
  constexpr int Given = 7000011;
  editor().ClickEmoticon();
  tests::Frames(2);
  const auto list = [&] { return Ref(editor().LobbyEmoticonDic.at(Given)->object().parent()); };
  ASSERT_EQ(list(), editor().NoneEmoticonList);
  Receive<S2C_User_SeasonPass_Get>(
      0, Record<SeasonPassInfo>(4, 1, 0), std::vector{Record<ItemInfo>(Given, 1)}, nullptr, nullptr);
  EXPECT_EQ(list(), editor().HaveEmoticonList);
}

TEST_F(DeckTest, EmoticonsAndAvatarsChangeWithTheAnswer) {
  for (const auto& [id, emoticon] : User().EmoticonDataDic) emoticon->IsHaved = true;
  editor().swipe->SetVertical(0);
  editor().ClickEmoticon();
  EXPECT_FLOAT_EQ(editor().swipe->position().y, 1) << "however far down the cards were";
  tests::Frames(3);
  const int used = User().UsedEmoticonList[2]->EmoticonID, fresh = User().EmoticonDataDic.rbegin()->first;
  editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(fresh));
  editor().OnClickUseEmoticon();
  editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(used));
  EXPECT_EQ(Asked<C2S_User_Emoticon_SetUse>().size(), 1u);
  EXPECT_EQ(editor().UsedEmoticonList[2]->EmoticonData->EmoticonID, used);
  Receive<S2C_User_Emoticon_SetUse>(0, Record<EmoticonInfo>(fresh, 3, 0), Record<EmoticonInfo>(used, 0, 0));
  EXPECT_EQ(editor().UsedEmoticonList[2]->EmoticonData->EmoticonID, fresh);

  auto& avatars = User().AvatarInfoDic;
  const int before = avatars.begin()->first, after = avatars.rbegin()->first;
  for (const auto& [id, avatar] : avatars) {
    avatar->IsHaved = true;
    avatar->IsUsed = id == before;
  }
  editor().ClickNollo();
  editor().OnClickAvatar(editor().LobbyAvatarDic.at(after));
  editor().OnClickAvatarUse();
  EXPECT_EQ(Asked<C2S_User_Avatar_Change>().size(), 1u);
  EXPECT_TRUE(avatars.at(before)->IsUsed);
  Receive<S2C_User_Avatar_Change>(0, 123);  // one that this client doesn't know
  Receive<S2C_User_Avatar_Change>(0, after);
  EXPECT_TRUE(avatars.at(after)->IsUsed && !avatars.at(before)->IsUsed);
  EXPECT_EQ(User().CurAvatarID, after);
  lobby().object().Destroy();  // a battle begins
  Receive<S2C_User_Avatar_Change>(0, before);
  EXPECT_EQ(User().CurAvatarID, before);
}

TEST_F(DeckTest, OfEmoticonsForOnePlaceTheLastStaysHoweverLateTheAnswers) {
  for (const auto& [id, emoticon] : User().EmoticonDataDic) emoticon->IsHaved = true;
  editor().ClickEmoticon();
  tests::Frames(3);
  const int used = User().UsedEmoticonList[2]->EmoticonID;
  const auto last = User().EmoticonDataDic.rbegin();
  const int first = last->first, second = std::next(last)->first;
  const auto put = [&](int chosen) {
    editor().OnClickUseEmoticon(editor().LobbyEmoticonDic.at(chosen));
    editor().OnClickEmoticon(editor().UsedEmoticonList[2]);
  };
  put(first);
  put(first);
  put(second);
  Receive<S2C_User_Emoticon_SetUse>(0, Record<EmoticonInfo>(first, 3, 0), Record<EmoticonInfo>(used, 0, 0));
  Receive<S2C_User_Emoticon_SetUse>(0, Record<EmoticonInfo>(second, 3, 0), Record<EmoticonInfo>(first, 0, 0));
  put(used);
  List<std::pair<int, int>> asked;
  for (const Peer::Packet& packet : Asked<C2S_User_Emoticon_SetUse>()) {
    const auto request = packet.Read<C2S_User_Emoticon_SetUse>();
    asked.emplace_back(request->NSourceID(), request->NTargetID());
  }
  EXPECT_EQ(asked, (List<std::pair<int, int>>{{first, used}, {second, first}, {used, second}}));
}

TEST_F(DeckTest, NamesAreCutBetweenLetters) {
  for (const auto& [typed, kept] :
      std::initializer_list<std::pair<const char*, const char*>>{{"The Long March of Quills", "The Long March of Qu"},
          {"가나다라마바사아자차카", "가나다라마바사아자차"}, {"A가나다라마바사아자차", "A가나다라마바사아자"},
          {"\u3164 ", "A가나다라마바사아자"}}) {  // the last one looks empty, and is refused
    UI().ShowDeckNameChangePopup(DeckType::Card);
    UI().DeckNameChangePopup->NewDeckNameInputField->Set(typed);
    UI().DeckNameChangePopup->OnClickDeckNameChange();
    EXPECT_EQ(User().GetCurDeckName(), kept);
    EXPECT_EQ(*editor().DeckNameText->text, kept);
    Run(0.5f);
  }
}

}  // namespace
