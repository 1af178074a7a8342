#include "account/battle_match_card_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "engine/input.h"
#include "lobby/avatar_slot.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/panel_holder.h"
#include "tables/text_tables.h"
#include "tests/journeys/battle_journey.h"
#include "tests/tutorial/tutorial_player.h"
#include "ui/ui_manager.h"

using engine::Input;

struct DeckJourney : tests::BattleJourneyFixture {
  static LobbyDeckInfo& editor() { return *UI().lobbyDeckInfo; }
  static List<int> Deck() {
    List<int> ids;
    for (const auto& card : User().GetCurDeckCardList()) ids.push_back(card->CardID);
    return ids;
  }
  static bool IsCharacter(int card) { return User().GetCardDataInfo(card)->CardType == E_CARDTYPE::Character; }
  static int FindCardOutsideDeck(E_CARDTYPE type, const List<int>& deck) {
    for (const auto& [id, card] : User().CardDataDic)
      if (card->CardType == type && !std::ranges::count(deck, id)) return id;
    return 0;
  }
  void ReceiveCard(int card) {
    game_server.Order("give " + std::to_string(card) + " 1");
    ASSERT_TRUE(player->program.WaitUntil([&] { return User().GetCardDataInfo(card)->CardCount > 0; }));
  }
  // Selects `card` in the collection and drags it into the deck, where it replaces the card at `deck_index`.
  void DragIntoDeck(int card, size_t deck_index) {
    editor().OnClickUseCard(editor().LobbyCardDic.at(card));
    tests::RunFrames(5, 0.02f);
    const Vector2 start = tests::ScreenPosition(editor().LobbyCardDic.at(card)->object()),
                  end = tests::ScreenPosition(editor().DeckCardList[deck_index]->object());
    Input::Press(start);
    for (const float fraction : {0.1f, 0.5f, 0.9f, 1.f}) {
      tests::RunFrames(2, 0.02f);
      Input::Move(start + (end - start) * fraction);
    }
    tests::RunFrames(2, 0.02f);
    Input::Release(end);
    tests::RunFrames(30, 0.02f);
  }
  void LeaveOneCharacterInDeck() {
    for (size_t index = 0; std::ranges::count_if(Deck(), IsCharacter) > 1; ++index) {
      if (!IsCharacter(Deck()[index])) continue;
      const int support = FindCardOutsideDeck(E_CARDTYPE::Support, Deck());
      ReceiveCard(support);
      DragIntoDeck(support, index);
      ASSERT_TRUE(player->program.WaitUntil([&] { return Deck()[index] == support; }, 5));
    }
  }
  void ReplaceText(const std::string& field, const std::string& text) {
    player->program.Tap(field);
    tests::RunFrames(3);
    player->program.Find(field)->Get<TextInput>()->Set("");
    Input::Text(text);
    tests::RunFrames(3);
  }
};

TEST_F(DeckJourney, ChangesAreKeptAfterARestartUnlessTheyWereRefused) {
  tests::Program& program = player->program;
  UI().LobbyUIPanelHolder->OnClick(PanelHolder::Deck, true);
  tests::RunFrames(30, 0.05f);

  // Tries to replace the only character in the deck with a trap.
  ASSERT_NO_FATAL_FAILURE(LeaveOneCharacterInDeck());
  const List<int> deck = Deck();
  const auto character_index = static_cast<size_t>(std::ranges::find_if(deck, IsCharacter) - deck.begin());
  const int trap = FindCardOutsideDeck(E_CARDTYPE::Trap, deck);
  ReceiveCard(trap);
  DragIntoDeck(trap, character_index);  // the client allows this, but the server refuses a deck without characters
  ASSERT_TRUE(player->Tap("SystemPopup/OkBtn")) << "the player must be told of the refusal";
  EXPECT_EQ(Deck(), deck);
  const auto& trap_in_editor = editor().LobbyCardDic.at(trap);
  EXPECT_EQ(trap_in_editor->object().parent(), editor().HaveCardList.get());

  // Changes the player's name.
  game_server.Order("give 2 5000");  // jewels
  UI().ShowNickNameChangePopup();
  tests::RunFrames(20);
  const std::string old_name = User().UserName;
  // The client itself refuses the first two names, and the server refuses the third one.
  const std::pair<const char*, const char*> refused_names[] = {{"Moderator", "Popup_Rename_Alert_FilteringWord"},
      {"Two words", "Popup_Nickname_Alert_Blank"}, {"가나다라마바사아자차", "Popup_Rename_Info_1"}};
  for (const auto& [name, message] : refused_names) {
    ReplaceText("NickNameChangePopup/Before/Card/Name", name);
    program.Tap("NickNameChangePopup/Before/Card/Ok");
    EXPECT_TRUE(program.WaitUntil([&] {
      return program.Text("NickNameChangePopup/Before/Card/Message") == TBL::Text(message);
    })) << name;
  }
  EXPECT_EQ(User().UserName, old_name);
  ReplaceText("NickNameChangePopup/Before/Card/Name", "Marigold");
  program.Tap("NickNameChangePopup/Before/Card/Ok");
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("NickNameChangePopup/After"); }, 5));
  program.Tap("NickNameChangePopup/After/Card/Ok");
  tests::RunFrames(20);

  // Changes the deck's name.
  UI().ShowDeckNameChangePopup(DeckType::Card);
  tests::RunFrames(20);
  ReplaceText("DeckNameChangePopup/Card/Name", "Hedgehogs");
  program.Tap("DeckNameChangePopup/Card/Ok");
  tests::RunFrames(20);

  // Levels up a card, and chooses an emoticon and an avatar.
  constexpr int Emoticon = 7000008, Avatar = 8000300;
  game_server.Order("give " + std::to_string(deck[0]) + " 500");
  game_server.Order("give 1 100000");  // gold
  game_server.Order("give " + std::to_string(Emoticon) + " 1");
  game_server.Order("give " + std::to_string(Avatar) + " 1");
  ASSERT_TRUE(player->CloseRewards());
  const int level = User().GetCardDataInfo(deck[0])->Level;
  editor().OnClickCard(editor().LobbyCardDic.at(deck[0]));
  editor().OnClickCardInfo();
  tests::RunFrames(20);
  program.Tap("NewCardInfoPopup/Card/Buttons/LevelUp");
  ASSERT_TRUE(player->CloseRewards());
  program.Tap("NewCardInfoPopup/Card/Close");
  editor().ClickEmoticon();
  editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(Emoticon));
  editor().OnClickUseEmoticon();
  editor().OnClickEmoticon(editor().UsedEmoticonList[3]);
  editor().ClickNollo();  // opens the tab for avatars
  editor().OnClickAvatar(editor().LobbyAvatarDic.at(Avatar));
  editor().OnClickAvatarUse();
  ASSERT_TRUE(player->CloseRewards());

  ASSERT_TRUE(RestartToLobby());
  EXPECT_EQ(Deck(), deck);
  EXPECT_EQ(User().GetCardDataInfo(deck[0])->Level, level + 1);
  EXPECT_EQ(User().UsedEmoticonList[3]->EmoticonID, Emoticon);
  EXPECT_EQ(User().CurAvatarID, Avatar);
  EXPECT_EQ(User().UserName, "Marigold");
  EXPECT_EQ(User().GetCurDeckName(), "Hedgehogs");

  ASSERT_TRUE(player->CloseAutomaticPopups() && StartDuelWithComputer());
  EXPECT_EQ(Battle().MyAvatarID, Avatar);
  EXPECT_EQ(Battle().GetMyEmoticonID(3), Emoticon);
  const auto& cards = User().BattleMatchCardList;
  for (const int id : deck) EXPECT_TRUE(std::ranges::count(cards, id, &BattleMatchCardInfo::CardID)) << id;
  EXPECT_EQ(std::ranges::find(cards, deck[0], &BattleMatchCardInfo::CardID)->CardLevel, level + 1);
}
