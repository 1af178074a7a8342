#include <random>

#include "account/user_info_manager.h"
#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/auto_battle_play_agent.h"
#include "battle_view/battle_result_popup.h"
#include "battle_view/battle_round_record.h"
#include "battle_view/boss_round_effect.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/hud_text.h"
#include "battle_view/soul_stone_object.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_zone_generated.h"
#include "tables/character_tables.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "tests/battle_view/battle_fixture.h"
#include "ui/common_popup.h"
#include "ui/tooltip_manager.h"

using namespace NetworkVeltrane;
using namespace tests;

// A battle in which the test plays the server.
struct Round : BattleScreenTest {
  FakeServer server;

  template <class Message, class First = typename Message::Fields, class... Rest>
  static void SendToClient(const First& first = {}, const Rest&... rest) {
    EXPECT_TRUE(PacketHandler::Instance().DoAction(Build<Message>(first, rest...)));
  }
  // Runs the client until its latest request is `request`. Requests for the time don't count. Returns false if this
  // takes too long. `request` is a name without its prefix C2S_Battle_Zone_.
  bool WaitForRequest(const std::string& request) {
    const auto has_arrived = [&] {
      // The client also requests the time, and drops the connection if it gets no answer.
      constexpr std::string_view TimeRequest = " C2S_Time_Sync";
      SendToClient<S2C_Time_Sync>(0, 0, Now);
      std::string names = server.Names();
      while (names.ends_with(TimeRequest)) names.resize(names.size() - TimeRequest.size());
      return names.ends_with("C2S_Battle_Zone_" + request);
    };
    return WaitUntil(has_arrived, 0.02f);
  }
  void BeginBattle(BattleZoneType type, BattleLocationType side = BattleLocationType::South, int map = 1) {
    EnterBattle(type, side, map);
    Connect(server);
  }
  static Record<NetworkVeltrane::CharacterInfo> Unit(int owner, int id, int cell, int card, bool monster = false) {
    const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1));
    return Record<NetworkVeltrane::CharacterInfo>({.UAID = owner,
        .CharacterID = id,
        .PositionIndex = cell,
        .MaxHP = grade->MaxHP,
        .MaxSP = grade->MaxSp,
        .Monster = monster,
        .CharacterCard = Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(card, 1, 1), nullptr)});
  }
  static void SendState(BattleGameState state, int round, float set_up_seconds = 0) {
    SendToClient<S2C_Battle_Zone_Change_State>({.State = state, .Round = round, .StateLimitTime = set_up_seconds});
  }
  // The player's unit takes 5 damage, `time` seconds after the beginning of the fight.
  static void SendHit(float time) {
    SendToClient<S2C_Battle_Zone_Character_Damage>(
        {.PlayTime = time, .CharID = 1, .Damage = 5, .AttackCharID = 2, .SP = -1});
  }
  static std::ptrdiff_t CountShownNumbers() {
    return std::ranges::count_if(
        GameManager::Instance().HUD_Texts, [](const auto& number) { return number->object().active(); });
  }
  // `giver` is the partner who gave these points to the player, or 0 if they are not a gift.
  static void SendSoulPoints(int player, int old_points, int new_points, int charges = 0, int giver = 0) {
    SendToClient<S2C_Battle_Zone_Update_SoulPoint>({.UAID = player,
        .FinalSoulPoint = new_points,
        .ChangeValue = old_points,
        .ChargedSoulPoint = charges,
        .UAIDFrom = giver});
  }
  // A player's result in a round: the life that is left, and the damage taken from units and from soul charges.
  static Record<BattleRoundResultInfo> ResultOf(int player, int life, int unit_damage = 0, int charge_damage = 0) {
    return Record<BattleRoundResultInfo>(
        {.UAID = player, .BattleEnergy = life, .BattleDamage = unit_damage, .SoulDamage = charge_damage});
  }
};

// While the phone is locked, the client stands still, but the battle on the server goes on.
TEST_F(Round, AfterSleepTheBattleShowsTheServersState) {
  constexpr int OldUnit = 1, Enemy = 2, NewUnit = 3;
  BeginBattle(BattleZoneType::PVP_Matching);
  Network().SetUniqueMapID(1);
  engine::Clock::real += 100;
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  EXPECT_TRUE(screen().VersusEffectObject_PVP) << "the first round must not begin before the intro";
  SendState(BattleGameState::Play, 1);
  SendToClient<S2C_Battle_Zone_Create_Character>(
      std::vector{Unit(Me, OldUnit, 2, Fighter), Unit(Other, Enemy, 37, Fighter)});
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  const auto lose_round = [](int life, int damage) {
    SendToClient<S2C_Battle_Zone_Round_Result>(
        {.BattleResult = BattleResultType::BlueWin, .BattleRoundResult = std::vector{ResultOf(Me, life, damage)}});
  };
  lose_round(900, 100);
  RunFrames(115, 0.02f);  // the enemy has hit the soul stone, and the life bar is falling
  screen().ShowCardInfoTooltip(Fighter, 1, 1, {}, /*is_enemy=*/false, 0, nullptr);
  engine::Clock::real += 100;
  ASSERT_TRUE(WaitForRequest("Load_Complete")) << "the client must ask for the state of the battle";

  // The messages that have arrived during sleep are obsolete.
  lose_round(750, 150);
  SendState(BattleGameState::RoundEnd, 1);
  SendState(BattleGameState::Wait, 2, 30);
  RunFrames(2, 0.02f);
  EXPECT_EQ(Battle().m_iBattleRound, 1);

  SendToClient<S2C_Battle_Zone_Load_Complete>(0);
  SendToClient<S2C_Battle_Zone_Round_Result>({.BattleRoundResult = std::vector{ResultOf(Me, 750)}});
  SendToClient<S2C_Battle_Zone_Round_Info>({.State = BattleGameState::Play, .Round = 2, .CurPlayTime = 12.f});
  const auto new_unit = Unit(Me, NewUnit, 3, Fighter);
  SendToClient<S2C_Battle_Zone_Enter_Character>(
      std::vector{Record<CharacterInfoEx>({.CreateCharacterInfo = new_unit, .CurPosition = 3})});
  RunFrames(5, 0.02f);
  EXPECT_EQ(*screen().RoundText->text, "2");
  EXPECT_EQ(*screen().BattleTimeText->text, "48");
  EXPECT_FALSE(Battle().GetCharacter(OldUnit));
  EXPECT_FALSE(screen().IsShowCardInfoTooltip());
  EXPECT_TRUE(Battle().GetCharacter(NewUnit));
  RunFrames(100, 0.02f);
  EXPECT_EQ(*screen().MyEnergyText->text, "750/1000");

  // The battle ends during the next sleep, so the server doesn't answer the request.
  engine::Clock::real += 100;
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendToClient<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = BattleTeamType::Blue});
  EXPECT_FALSE(Battle().GetCharacter(NewUnit)) << "the old fight must not stay visible behind the result";
}

TEST_F(Round, AFightWhoseMessagesArriveLateShowsTheServersTime) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Play, 1);
  const std::vector units{Unit(Me, 1, 2, Fighter), Unit(Other, 2, 37, Fighter)};
  SendToClient<S2C_Battle_Zone_Create_Character>(units);
  SendToClient<S2C_Battle_Zone_Battle_Start>(0.f, 1, 1);
  for (const float time : {3.f, 8.f, 12.f}) SendHit(time);
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  RunFrames(2, 0.02f);
  EXPECT_EQ(CountShownNumbers(), 1) << "only the last hit is new";
  SendHit(12);
  RunFrames(1, 0.02f);
  EXPECT_EQ(*screen().BattleTimeText->text, "48");

  // The client doesn't show skill damage that is ahead of its clock. So the clock must follow the other events.
  SendToClient<S2C_Battle_Zone_Character_SkillPlay>(12.5f, 2, 1, 37);
  SendToClient<S2C_Battle_Zone_Character_SkillDamage>(
      {.PlayTime = 12.5f, .CharID = 1, .AttackCharID = 2, .Damage = 5, .SP = -1});
  RunFrames(1, 0.02f);
  EXPECT_EQ(CountShownNumbers(), 3);
}

TEST_F(Round, AJumpThatIsShownLateDoesNotMoveTheUnitFromItsNextCell) {
  constexpr int JumpEnd = 37, NextCell = 22;
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Play, 1);
  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector{Unit(Me, 1, 2, Fighter)});
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  SendToClient<S2C_Battle_Zone_Character_Jump>(
      {.PlayTime = 0.1f, .CharID = 1, .JumpIndex = JumpEnd, .JumpDurationTime = 0.5f});
  SendToClient<S2C_Battle_Zone_Character_Wait>(0.7f, 1, NextCell);
  RunFrames(50, 0.02f);
  EXPECT_EQ(engine::WorldPosition(Battle().GetCharacter(1)->object()),
      GridManager::Instance().GetBattleZoneCellPosition(NextCell));
}

TEST_F(Round, ARoundRunsFromTheIntroToTheResult) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));

  // The players place their cards.
  for (const int player : {Me, Other}) SendSoulPoints(player, 0, 72);
  SendState(BattleGameState::Wait, 1, 15);
  // The second card is a bonus, but it is lost: its slot -1 means that the hand has no room for it.
  const std::vector<Record<RandomCardDeckInfo>> drawn{
      Record<RandomCardDeckInfo>(0, Record<NetworkVeltrane::CardInfo>(Fighter, 1, 1), false),
      Record<RandomCardDeckInfo>(-1, Record<NetworkVeltrane::CardInfo>(OtherFighter, 1, 1), true)};
  SendToClient<S2C_Battle_Zone_Random_CardDeck>(Me, 4, drawn);  // 4: the number of the opponent's cards
  ASSERT_TRUE(WaitForRequest("DrawCard_Effect_Complete"));
  EXPECT_EQ(Hand(0).m_CardInfo.m_iCardID, Fighter);
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->SoulPoint, 72);
  RunFrames(50, 0.02f);
  EXPECT_EQ(Battle().WaitTime, 15) << "the time only begins to run when both players have seen their cards";
  SendToClient<S2C_Battle_Zone_DrawCard_Effect_Complete>(0);
  RunFrames(60, 0.02f);
  EXPECT_EQ(Battle().WaitTime, 14);

  // The units fight.
  SendState(BattleGameState::Play, 1);
  const std::vector units{Unit(Me, 1, 2, Fighter), Unit(Other, 2, 37, Fighter)};
  SendToClient<S2C_Battle_Zone_Create_Character>(units);
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  const std::string time_text = *screen().BattleTimeText->text;
  // The client counts the seconds of the fight even before Battle_Start, which sets them to 0. Until then, the screen
  // must not show them.
  Battle().fBattlePlayTime = 2;
  SendToClient<S2C_Battle_Zone_Battle_Start>(0.f, 1, 1);
  RunFrames(2, 0.02f);
  EXPECT_EQ(*screen().BattleTimeText->text, time_text) << "the shown time only begins to run at Battle_Start";
  SendToClient<S2C_Battle_Zone_Character_Die>({.PlayTime = 0.1f, .CharID = 2, .PositionIndex = 37, .UAID = Other});
  SendToClient<S2C_Battle_Zone_Battle_End>(0.2f, 1, 1, BattleResultType::RedWin);
  const std::vector results{ResultOf(Me, 1000), ResultOf(Other, 900, 100)};
  SendToClient<S2C_Battle_Zone_Round_Result>({.BattleResult = BattleResultType::RedWin, .BattleRoundResult = results});
  ASSERT_TRUE(WaitForRequest("Round_End_Complete"));
  EXPECT_FALSE(Battle().GetCharacter(2)->Live);
  EXPECT_EQ(screen().PrevEnemyEnergyValue, 900);

  // The surviving unit leaves the board.
  Battle().GetCharacter(1)->PreLoad();
  const Vector3 unit_position = WorldPosition(Battle().GetCharacter(1)->object());
  SendState(BattleGameState::RoundEnd, 1);
  ASSERT_TRUE(WaitForRequest("Round_Result_Complete"));
  EXPECT_TRUE(Battle().m_listCharacterInfo.empty());
  const auto is_at_unit = [&](const Ref<ManagedPrefab>& effect) {
    return effect->shown() && WorldPosition(effect->object()) == unit_position;
  };
  EXPECT_EQ(std::ranges::count_if(ObjectPoolManager::Instance().DicEffectPool.at("Enter")->ObjList, is_at_unit), 1)
      << "a surviving unit leaves with the effect with which it entered";

  // The battle ends.
  SendState(BattleGameState::Result, 1);
  screen().OnClickExit();  // asks whether to give up
  Popups().CloseLastPopup();
  screen().OnClickExit();  // does nothing, since the question is still closing
  SendToClient<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = BattleTeamType::Red});
  ASSERT_TRUE(WaitUntil([] { return screen().BattleEndEffectObject && !CommonPopup::IsOpenOrQueued(); }, 0.02f));
  // The client must not ask the player again. If the player gave up now, the server wouldn't answer, and the client
  // would drop the connection.
  screen().OnClickExit();
  EXPECT_TRUE(Popups().CommonPopupQueue.empty()) << "the battle is over, so the player can't give up";
  EXPECT_TRUE(WaitUntil([] { return bool(Battle().resultPopup); }, 0.02f));
}

TEST_F(Round, ABattleThatEndsDuringLoadingShowsAResultThatCanBeLeft) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Result, 1);
  SendToClient<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = BattleTeamType::Blue});
  ASSERT_TRUE(WaitUntil([] { return bool(Battle().resultPopup); }, 0.02f));
  const SceneObject& close = *Battle().resultPopup->object().Find("Button/CloseBtn");
  ASSERT_TRUE(WaitUntil([&] { return close.Shown(); }, 0.02f));
  engine::Input::Tap(close);
  EXPECT_TRUE(WaitForRequest("Exit"));
  Popups().CloseLastPopup();  // called when the player presses Escape; must not close the result
  tests::RunFrames(10);
  EXPECT_TRUE(close.Shown()) << "the popup stays until the lobby appears";
}

TEST_F(Round, AMazeThatLastsPastMidnightKeepsItsBossAndShowsItsWholeTime) {
  constexpr int Theme = 100, NextTheme = 200;
  const auto theme = TBL::MAZETHEMEDATA_TABLE::FindById(Theme);
  User().MazeThemeID = NextTheme;  // the theme changes at midnight, but the battle still belongs to the old one
  BeginBattle(BattleZoneType::PVE, BattleLocationType::South, Theme + 1);
  ASSERT_TRUE(WaitUntil([] { return screen().IsPlayVersusEffect_PVE(); }, 0.02f));
  EXPECT_EQ(
      *screen().VersusEffectObject_PVE->GetInChildren<BossRoundEffect>()->BossName->text, TBL::Text(theme->BossName));
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  // In seconds. A battle can last this long, because its time also runs while the phone is locked.
  constexpr int PlayTime = 41'995;
  SendToClient<S2C_Battle_Zone_Battle_Result>({.TotalPlayTime = PlayTime});
  ASSERT_TRUE(WaitUntil([] { return bool(Battle().resultPopup); }, 0.02f));
  const Label& time = *Battle().resultPopup->PlayTime;
  EXPECT_EQ(*time.text, "11시간39분55초");
  EXPECT_LE(time.TextSize().y, time.object().rectangle()->rect().height);
  EXPECT_EQ(*Battle().resultPopup->BossImage->sprite, theme->BossImageSmall);
}

TEST_F(Round, SoulChargesDealTheirDamageAfterTheUnits) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendSoulPoints(Me, 0, 72, 1);
  Battle().CreateCharacter(1, Fighter, 1, 1);
  const std::vector results{ResultOf(Me, 1000), ResultOf(Other, 860, 100, 40)};
  // The winner's soul charges only deal damage in certain rounds, which are called hard rounds.
  SendToClient<S2C_Battle_Zone_Round_Result>(
      {.IsBattleRound = true, .BattleResult = BattleResultType::RedWin, .BattleRoundResult = results});
  EXPECT_TRUE(WaitUntil([] { return screen().PrevEnemyEnergyValue == 900; }, 0.02f));
  EXPECT_EQ(Battle().MySoulStoneObject->CurrentChargeCount, 1);
  ASSERT_TRUE(WaitForRequest("Round_End_Complete"));
  EXPECT_EQ(screen().PrevEnemyEnergyValue, 860);
  EXPECT_EQ(Battle().MySoulStoneObject->CurrentChargeCount, 0);

  // Sometimes, soul charges deal no damage, for example in mazes. They must be used up all the same.
  SendSoulPoints(Me, 72, 72, 1);
  const std::vector results_without_charge_damage{ResultOf(Me, 1000), ResultOf(Other, 760, 100)};
  SendToClient<S2C_Battle_Zone_Round_Result>({.IsBattleRound = true,
      .BattleResult = BattleResultType::RedWin,
      .BattleRoundResult = results_without_charge_damage});
  EXPECT_TRUE(WaitUntil([] { return Battle().MySoulStoneObject->CurrentChargeCount == 0; }, 0.02f));
  EXPECT_FALSE(screen().MySoulPointChargeOn[0]->object().active());

  // The device sleeps while the avatar attacks. The server's state already contains the damage.
  Network().SetUniqueMapID(1);
  SendSoulPoints(Me, 72, 72, 1);
  const std::vector last_results{ResultOf(Me, 1000), ResultOf(Other, 620, 100, 40)};
  SendToClient<S2C_Battle_Zone_Round_Result>(
      {.IsBattleRound = true, .BattleResult = BattleResultType::RedWin, .BattleRoundResult = last_results});
  ASSERT_TRUE(WaitUntil([] { return Battle().MySoulStoneObject->CurrentChargeCount == 0; }, 0.02f));
  engine::Clock::real += 10;
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendToClient<S2C_Battle_Zone_Load_Complete>(0);
  SendToClient<S2C_Battle_Zone_Round_Result>({.BattleRoundResult = std::vector{ResultOf(Other, 620)}});
  RunFrames(100, 0.02f);
  EXPECT_EQ(screen().PrevEnemyEnergyValue, 620);
}

TEST_F(Round, GivingUpEndsTheEffectsOfTheRound) {
  for (const bool waits_for_attack : {false, true}) {
    BeginBattle(BattleZoneType::PVP_Matching);
    ASSERT_TRUE(WaitForRequest("Load_Complete"));
    SendSoulPoints(Me, 0, 72, 1);
    Battle().CreateCharacter(1, Fighter, 1, 1);
    screen().ShowRoundLimitTimeCountDown();
    const std::vector results{ResultOf(Me, 1000), ResultOf(Other, 860, 100, 40)};
    SendToClient<S2C_Battle_Zone_Round_Result>(
        {.IsBattleRound = true, .BattleResult = BattleResultType::RedWin, .BattleRoundResult = results});
    const SceneObject& attack = *Battle().MyAvatarCutSceneObject;
    if (waits_for_attack) ASSERT_TRUE(WaitUntil([&] { return attack.active(); }, 0.02f));

    SendToClient<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = BattleTeamType::Blue});
    EXPECT_FALSE(screen().RoundLimitCountDownObject->active());
    EXPECT_FALSE(attack.active());
    RunFrames(250, 0.02f);
    EXPECT_EQ(Battle().MySoulStoneObject->CurrentChargeCount, 1) << "the avatar must not attack after the end";
  }
}

// If the time of a fight runs out, both sides can have living units. Only the winner's units may show the effect
// of a victory.
TEST_F(Round, OnlyTheWinnersUnitsShowTheirVictory) {
  for (const auto& [zone, map, effect_name] : {std::tuple(BattleZoneType::PVP_Matching, 1, "UI_SoulPoint_Atk_01"),
           {BattleZoneType::Coop_Matching, 11, "Common_Victory_Enemy_01"}}) {
    BeginBattle(zone, BattleLocationType::South, map);
    ASSERT_TRUE(WaitForRequest("Load_Complete"));
    Battle().CreateCharacter(1, Fighter, 1, 1);
    const Ref<BattleCharacter> enemy = Battle().CreateCharacter(2, Fighter, 1, 1);
    enemy->Enemy = true;
    SetWorldPosition(enemy->object(), {1, 0, 1});
    SendToClient<S2C_Battle_Zone_Round_Result>(
        {.BattleResult = BattleResultType::BlueWin, .BattleRoundResult = std::vector{ResultOf(Me, 900, 100)}});
    const auto& effects = ObjectPoolManager::Instance().DicEffectPool.at(effect_name)->ObjList;
    std::vector<Vector3> positions;
    EXPECT_TRUE(WaitUntil([&] {
      for (const Ref<ManagedPrefab>& effect : effects)
        if (effect->shown()) positions.push_back(WorldPosition(effect->object()));
      return !positions.empty();
    }, 0.02f));
    EXPECT_EQ(positions, std::vector{WorldPosition(enemy->object())}) << effect_name;
  }
}

// A player can win a round without having any living units, for example in the tutorial. The opponent must still lose
// life.
TEST_F(Round, AVictoryWithoutLivingUnitsAlsoCostsTheOpponentLife) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendToClient<S2C_Battle_Zone_Round_Result>(
      {.BattleResult = BattleResultType::RedWin, .BattleRoundResult = std::vector{ResultOf(Other, 900, 100)}});
  EXPECT_TRUE(WaitUntil([] { return screen().PrevEnemyEnergyValue == 900; }, 0.02f));
}

TEST_F(Round, ALostRoundShowsTheReasonAndTheDamageOfEachUnit) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Play, 1);
  const std::vector units{Unit(Me, 1, 2, Fighter), Unit(Other, 2, 37, Fighter), Unit(Other, 3, 38, OtherFighter)};
  SendToClient<S2C_Battle_Zone_Create_Character>(units);
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  ASSERT_TRUE(WaitUntil([] { return Battle().m_eCurrentBattleState == BattleGameState::Play; }, 0.02f));
  const Ref<BattleCharacter> mine = Battle().GetCharacter(1), enemy = Battle().GetCharacter(2);
  enemy->SetTakeDamage(300, mine, false, CharacterDamageType::None, -1, false);
  mine->SetTakeDamage(600, enemy, false, CharacterDamageType::None, -1, false);
  Battle().CharacterDie(1, 2, false, 0, Me);

  const struct {
    int enemy_stars;
    bool one_enemy;  // otherwise there are two
    const char* reason;
  } cases[] = {{1, false, "상대가 더 많았어요"}, {2, true, "상대의 별이 더 많았어요"}, {1, true, "왜 졌을까요?"}};
  for (const auto& [enemy_stars, one_enemy, reason] : cases) {
    enemy->CardGrade = enemy_stars;
    if (one_enemy && Battle().m_listCharacterInfo.size() == 3) Battle().m_listCharacterInfo.pop_back();
    screen().RecordCall->SetActive(false);
    const std::vector results{ResultOf(Me, 900, 100), ResultOf(Other, 1000)};
    SendToClient<S2C_Battle_Zone_Round_Result>(
        {.BattleResult = BattleResultType::BlueWin, .BattleRoundResult = results});
    EXPECT_TRUE(WaitUntil([] { return screen().RecordCall->active(); }, 0.02f)) << reason;
    EXPECT_EQ(*screen().RecordCallText->text, reason);
  }

  screen().OnClickRecordUIToggle();
  EXPECT_FALSE(screen().RecordCall->active());
  const BattleRoundRecord& record = *screen().m_BattleRoundRecord;
  const BattleRoundRecordItem &my_row = *record.MyRecordItemList[0], &enemy_row = *record.AnotherRecordItemList[0];
  EXPECT_TRUE(my_row.FallenMark->active());
  EXPECT_FALSE(enemy_row.FallenMark->active());
  // On each side, the unit with the most damage has a full gauge. The enemy has dealt twice as much damage as the
  // player, so the enemy's gauges are twice as long.
  EXPECT_EQ(*my_row.Gauge_2->fill, 1);
  EXPECT_EQ(my_row.Gauges->anchorMax->x, 0.5f);
  EXPECT_EQ(enemy_row.Gauges->anchorMax->x, 1);

  // A tap on a card's icon replaces the record with a tooltip. When the player closes the tooltip, the record opens
  // again. But when the end of the battle closes the tooltip, the record must stay closed.
  record.MyRecordItemList[0]->OnClickCardIcon();
  ASSERT_TRUE(screen().IsShowCardInfoTooltip());
  SendToClient<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = BattleTeamType::Blue});
  EXPECT_FALSE(screen().IsCurrentBattleRoundRecordUI()) << "nothing may cover the result";
  screen().OnClickRecordUIToggle();  // The player can open the record again until the result appears.
  record.MyRecordItemList[0]->OnClickCardIcon();
  screen().object().GetInChildren<SoulStoneInfoIcon>()->OnClick();
  ASSERT_TRUE(WaitUntil([] { return bool(Battle().resultPopup); }, 0.02f));
  RunFrames(1);
  EXPECT_FALSE(screen().IsCurrentBattleRoundRecordUI() || TooltipManager::Instance().IsShown())
      << "nothing may cover the result";
}

TEST_F(Round, StateChangesWaitForTheRoundBannerAndThenHappenOnePerFrame) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  for (const auto state : {BattleGameState::Wait, BattleGameState::Play, BattleGameState::RoundEnd})
    SendState(state, 1, 15);
  RunFrames(5, 0.02f);
  EXPECT_TRUE(screen().IsPlayNormalRound());
  EXPECT_EQ(Battle().m_eCurrentBattleState, BattleGameState::Wait);
  ASSERT_TRUE(WaitUntil([] { return !screen().IsPlayNormalRound(); }, 0.02f));
  RunFrames(1, 0.02f);
  EXPECT_EQ(Battle().m_eCurrentBattleState, BattleGameState::Play);
  RunFrames(1, 0.02f);
  EXPECT_EQ(Battle().m_eCurrentBattleState, BattleGameState::RoundEnd);
}

TEST_F(Round, GivingUpDuringABannerEndsTheRound) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  for (const auto state : {BattleGameState::Wait, BattleGameState::Play}) SendState(state, 1, 15);
  RunFrames(5, 0.02f);
  ASSERT_TRUE(screen().IsPlayNormalRound());
  SendToClient<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = BattleTeamType::Blue});
  ASSERT_TRUE(WaitUntil([] { return !screen().IsPlayNormalRound(); }, 0.02f));
  RunFrames(5, 0.02f);
  EXPECT_EQ(Battle().m_eCurrentBattleState, BattleGameState::Result) << "the fight must not begin behind the result";
}

TEST_F(Round, AnEventForAMissingUnitDelaysLaterEventsByOneFixedStep) {
  constexpr int MissingUnit = 9;
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Play, 1);
  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector{Unit(Me, 1, 2, Fighter)});
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  const auto send_skill_points = [](int unit, int points) {
    SendToClient<S2C_Battle_Zone_Character_SetSP>(50.f, unit, points);
  };
  // An event for a unit that doesn't exist makes the later events wait for the next fixed step, which is one frame
  // here. Only Character_Die causes no such delay.
  SendToClient<S2C_Battle_Zone_Character_Die>(
      {.PlayTime = 50.f, .CharID = MissingUnit, .PositionIndex = 2, .UAID = Other});
  send_skill_points(1, 5);
  send_skill_points(MissingUnit, 5);
  send_skill_points(1, 9);
  RunFrames(1, 0.02f);
  EXPECT_EQ(Battle().GetCharacter(1)->SP, 5);
  RunFrames(1, 0.02f);
  EXPECT_EQ(Battle().GetCharacter(1)->SP, 9);
}

TEST_F(Round, ExtremeNumbersAreClamped) {
  constexpr int Max = std::numeric_limits<int>::max(), Min = std::numeric_limits<int>::min();
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  // The round, the time of the fight and the soul points are much too large.
  SendToClient<S2C_Battle_Zone_Round_Info>(
      {.State = BattleGameState::Play, .Round = Max, .CurPlayTime = 1e30f, .SoulPoint = Max});
  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector{Unit(Me, 1, 2, Fighter)});
  ASSERT_TRUE(WaitForRequest("CharacterLoad_Complete"));
  const BattleCharacter& unit = *Battle().GetCharacter(1);
  for (const int shield : {Max, 0}) {
    SendToClient<S2C_Battle_Zone_Character_Shield>(0.f, 1, shield);
    for (const int damage : {Max, Min}) {
      SendToClient<S2C_Battle_Zone_Character_Damage>({.CharID = 1, .Damage = damage, .AttackCharID = 1, .SP = -1});
      SendToClient<S2C_Battle_Zone_Character_TakeHP>({.CharID = 1, .HP = Max, .ActionCharID = 1});
    }
    RunFrames(1, 0.02f);
    EXPECT_EQ(unit.HP, unit.MaxHP);
  }
}

TEST_F(Round, SoulPointsFromThePartnerAreAddedOnceAfterTheirAnimation) {
  BeginBattle(BattleZoneType::Coop_Matching, BattleLocationType::South, 11);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendSoulPoints(Me, 0, 72);
  SendSoulPoints(Me, 72, 144, 0, /*giver=*/-1001);  // the ids of computers are negative
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->SoulPoint, 72);
  EXPECT_TRUE(WaitUntil([] { return Battle().GetMyBattleUserInfo()->SoulPoint == 144; }, 0.02f));

  SendSoulPoints(Me, 144, 216, 0, Other);
  SendState(BattleGameState::RoundEnd, 1);
  ASSERT_TRUE(WaitForRequest("Round_Result_Complete"));
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->SoulPoint, 216)
      << "the points must also count if the round ends during their animation";
  Run(5);
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->SoulPoint, 216) << "the points are not added again";
  for (const int old_points : {216, 288}) {
    SendSoulPoints(Me, old_points, old_points + 72, 0, Other);
    Run(0.3f);
  }
  Battle().EnemySoulStoneObject->PlayPlatformCharacterSoulTake();
  Run(5);
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->SoulPoint, 360)
      << "both gifts must count, even if another animation interrupts the giving";
  SendSoulPoints(Other, 82, 100);
  EXPECT_EQ(Battle().GetAnotherBattleUserInfo()->SoulPoint, 100)
      << "the first message about a player must set the total of 100 points, and not only add the difference of 18";
}

TEST_F(Round, TheClientDecidesFightsInMazes) {
  BeginBattle(BattleZoneType::PVE, BattleLocationType::South, 101);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Wait, 1, 15);
  RunFrames(100, 0.02f);
  const int monster = TBL::BATTLEROUNDDATA_TABLE::RowsRef()[0]->Monster_ID[0];
  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector{Unit(0, 1, 27, monster, true)});
  RunFrames(60, 0.02f);
  EXPECT_TRUE(Cell(27).m_CardInfo.IsValid());
  EXPECT_FALSE(Battle().GetCharacter(1)->object().active());

  SendState(BattleGameState::Play, 1);
  std::vector<Record<NetworkVeltrane::CharacterInfo>> units;
  for (int i = 0; i < 5; ++i) units.push_back(Unit(Me, 2 + i, 10 + i, Fighter));
  SendToClient<S2C_Battle_Zone_Create_Character>(units);
  EXPECT_FALSE(Cell(27).m_CardInfo.IsValid());
  ASSERT_TRUE(WaitForRequest("Pve_Round_End"));
  const auto result = server.Last().Read<C2S_Battle_Zone_Pve_Round_End>();
  EXPECT_EQ(result->WinTeam(), BattleTeamType::Red);
  Battle().fBattlePlayTime = Battle().BattleRoundLimitTime;
  RunFrames(5, 0.02f);
  EXPECT_FALSE(Battle().ShowRoundLimitTimeCountdown) << "no countdown may appear after the fight";
}

// Units bring soul points when they die. If the time of a fight runs out, the loser's living units also show the death
// animation, but they must bring no soul points.
TEST_F(Round, OnlyUnitsThatDieInTheFightBringSoulPoints) {
  BeginBattle(BattleZoneType::PVE, BattleLocationType::South, 101);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  for (const int id : {1, 2}) Battle().CreateCharacter(id, Fighter, 1, 1)->BattleAllianceType = AllianceType::Mine;
  RunFrames(1);
  Battle().CharacterDie(1, 2, /*is_suicide_bombing=*/false, /*soul_point=*/18, Me);
  Battle().GetCharacter(2)->CharacterBattleResultPose(-1, BattleResultPoseType::Lose);
  Run(5);
  EXPECT_EQ(ReceivedRequests<C2S_Battle_Zone_GetSoulPoint>(server).size(), 1u);
}

TEST_F(Round, MonstersAppearEvenIfThePlayersHavePlacedNoUnits) {
  BeginBattle(BattleZoneType::Coop_Matching, BattleLocationType::South, 11);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  const int monster = TBL::BATTLEROUNDDATA_TABLE::RowsRef()[0]->Monster_ID[0];
  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector{Unit(0, 1, 27, monster, true)});
  ASSERT_FALSE(Battle().GetCharacter(1)->object().active());
  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector<Record<NetworkVeltrane::CharacterInfo>>{});
  EXPECT_TRUE(Battle().GetCharacter(1)->object().active());
}

TEST_F(Round, TheGoldOfARoundWonByTimeIsShown) {
  BeginBattle(BattleZoneType::Coop_Matching, BattleLocationType::South, 11);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  SendState(BattleGameState::Play, 1);
  ASSERT_TRUE(WaitUntil([] { return Battle().m_eCurrentBattleState == BattleGameState::Play; }, 0.02f));
  // Usually, the last monster drops the gold when it dies. If the players win because the time runs out, the gold must
  // be shown at the end of the round.
  SendToClient<S2C_Battle_Zone_RewardBattleRound>(std::vector{Record<ItemInfo>(1, 30)});
  SendState(BattleGameState::RoundEnd, 1);
  ASSERT_TRUE(WaitForRequest("Round_Result_Complete"));
  EXPECT_EQ(screen().PrevRoundReward_Gold, 30);
}

// Auto-play stores the round's number in CurRound, and then plays no more cards in this round. In a maze, a round that
// was not won can be repeated with the same number. So CurRound must be reset, or auto-play would play no cards.
TEST_F(Round, AutoPlayRepeatsAMazeRoundThatWasNotWon) {
  BeginBattle(BattleZoneType::PVE, BattleLocationType::South, 101);
  User().UpdateUserMazeClearedInfo(100, 101);  // auto-play is only allowed in mazes that the player has cleared
  screen().OnClickAutoButton();
  const Ref<AutoBattlePlayAgent> agent = screen().object().GetInChildren<AutoBattlePlayAgent>();
  for (const auto result : {BattleResultType::BlueWin, BattleResultType::Draw}) {
    agent->CurRound = Battle().m_iBattleRound;
    Battle().ResultAni(
        result, /*is_hard_round=*/false, /*is_defeated=*/false, /*my_soul_charged=*/0, /*enemy_soul_charged=*/0);
    EXPECT_NE(agent->CurRound, Battle().m_iBattleRound);
  }
}

TEST_F(Round, AutoPlayRequestsToSkipTheSetUpAndKeepsAnEarlierRequestOfThePlayer) {
  for (const bool already_requested : {false, true}) {
    BeginBattle(BattleZoneType::PVP_Matching);
    ASSERT_TRUE(WaitForRequest("Load_Complete"));
    Battle().m_eCurrentBattleState = BattleGameState::Wait;
    Battle().m_bRecvRandomCardDeck = Battle().m_bDrawCardEffectComplete = true;
    screen().SetSkipButtonInfo(already_requested);
    screen().OnClickAutoButton();
    ASSERT_TRUE(WaitUntil([] { return Battle().CompleteAutoProcess; }, 0.02f));
    EXPECT_TRUE(screen().WantSkip()) << already_requested;
  }

  // After sleep, the server may have refused the request.
  Network().SetUniqueMapID(1);
  engine::Clock::real += 10;
  RunFrames(2, 0.02f);
  SendToClient<S2C_Battle_Zone_Load_Complete>(0);
  SendToClient<S2C_Battle_Zone_Round_Info>(
      {.State = BattleGameState::Wait, .StateLimitTime = 30, .RemainStateLimitTime = 20});
  EXPECT_TRUE(WaitForRequest("Skip_Waittime"));
}

TEST_F(Round, ReconnectingRestoresTheBoardAndTheFight) {
  Network().SetBattleZoneReEnter(true);
  BeginBattle(BattleZoneType::PVP_Matching, BattleLocationType::North);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  const auto card = [](int slot, int id) {
    return Record<BattleCardInfoEx>(slot, Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(id, 2, 1), nullptr));
  };
  constexpr float FightTime = 7.30001f;  // seconds; as a float, FightTime + 1 is rounded up
  const auto send_round_info = [&](BattleGameState state, int round) {
    constexpr float SetUpTime = 30, RemainingSetUpTime = 12.5f;  // seconds
    constexpr int EnemyHandSize = 5, SoulPoints = 144;
    constexpr std::uint8_t SoulCharges = 1;
    // Cell 99 doesn't exist, so the client must ignore the card on this cell.
    const std::vector my_units{card(37, Fighter), card(99, Fighter)};
    const std::vector my_hand{card(3, OtherFighter)}, enemy_units{card(2, OtherFighter)};
    SendToClient<S2C_Battle_Zone_Round_Info>({.State = state,
        .Round = round,
        .StateLimitTime = SetUpTime,
        .RemainStateLimitTime = RemainingSetUpTime,
        .CurPlayTime = FightTime,
        .EnemyDeckCardCount = EnemyHandSize,
        .SoulPoint = SoulPoints,
        .BattleCards = my_units,
        .DeckCards = my_hand,
        .EnemyBattleCards = enemy_units,
        .ChargedSoulPoint = SoulCharges});
  };
  SendToClient<S2C_Battle_Zone_Round_Result>({.BattleRoundResult = std::vector{ResultOf(Me, 790)}});
  send_round_info(BattleGameState::Wait, 4);
  ASSERT_TRUE(WaitForRequest("DrawCard_Effect_Complete"));
  EXPECT_EQ(screen().PrevMyEnergyValue, 790)
      << "the screen must show the life after the round that ended while the player was loading";
  SendToClient<S2C_Battle_Zone_DrawCard_Effect_Complete>(0);
  RunFrames(5, 0.02f);
  EXPECT_EQ(Battle().m_iBattleRound, 4);
  EXPECT_EQ(Battle().WaitTime, 13);
  EXPECT_EQ(Hand(3).m_CardInfo.m_iCardID, OtherFighter);
  EXPECT_EQ(Cell(37).m_CardInfo.m_iCardID, Fighter);
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->ChargedSoulPoint, 1);

  SendToClient<S2C_Battle_Zone_Create_Character>(std::vector{Unit(Other, 8, 7, OtherFighter)});
  SendState(BattleGameState::RoundEnd, 4);
  ASSERT_TRUE(WaitForRequest("Round_Result_Complete"));
  EXPECT_TRUE(Cell(7).m_CardInfo.IsValid());
  EXPECT_FALSE(Cell(2).m_CardInfo.IsValid()) << "the opponent's unit has moved from here to cell 7";

  send_round_info(BattleGameState::Play, 5);
  // The unit was placed on cell 2, and is now on cell 7.
  const Record<CharacterInfoEx> moved_unit(
      {.CreateCharacterInfo = Unit(Other, 9, 2, OtherFighter), .CurPosition = 7, .CurHP = 1});
  SendToClient<S2C_Battle_Zone_Enter_Character>(std::vector{moved_unit});
  // The health that the unit had lost before the player returned.
  SendToClient<S2C_Battle_Zone_Character_SkillDamage>(
      {.PlayTime = FightTime + 1, .CharID = 9, .Damage = 5, .CellSkill = true, .SP = -1});
  RunFrames(5, 0.02f);
  EXPECT_EQ(Battle().m_eCurrentBattleState, BattleGameState::Play);
  EXPECT_NEAR(Battle().fBattlePlayTime, FightTime, 0.2f);
  EXPECT_EQ(CountShownNumbers(), 0) << "the unit was not hit now";
  EXPECT_TRUE(Battle().GetCharacter(9)->Enemy);
  EXPECT_TRUE(HUD::Of(Battle().GetCharacter(9))->object().active());
  EXPECT_EQ(*screen().EnemyCardCountText->text, "5/10")
      << "Enter_Character doesn't contain this number, and must not reset it";
  Network().SetBattleZoneReEnter(false);
}

// Usually, the screen begins to react to touches when the banner of the first round appears. Here, there is no banner,
// since the round began while the player was loading.
TEST_F(Round, TouchesWorkIfThePlayerMissedTheBannerWhileLoading) {
  BeginBattle(BattleZoneType::PVP_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  // In the set-up of round 1, 12.5 of 30 seconds are left.
  SendToClient<S2C_Battle_Zone_Round_Info>({.State = BattleGameState::Wait,
      .Round = 1,
      .StateLimitTime = 30.f,
      .RemainStateLimitTime = 12.5f,
      .EnemyDeckCardCount = 4,
      .SoulPoint = 72});
  ASSERT_TRUE(WaitForRequest("DrawCard_Effect_Complete"));
  EXPECT_FALSE(screen().TouchBlock->shown());
}

// Messages can have a valid format but senseless values. The battle may ignore them or show something wrong, but it
// must go on.
TEST_F(Round, DamagedMessagesDoNotEndTheBattle) {
  BeginBattle(BattleZoneType::Coop_Matching);
  ASSERT_TRUE(WaitForRequest("Load_Complete"));
  const Record<BattleCardInfo> card(Record<NetworkVeltrane::CardInfo>(Fighter, 1, 1), nullptr);
  const std::vector cards{Record<BattleCardInfoEx>(2, card)};
  const std::vector units{Unit(Me, 1, 2, Fighter), Unit(0, 2, 17, OtherFighter, true)};
  const Packet messages[] = {Build<S2C_Battle_Zone_Change_State>(BattleGameState::Wait, 1, 15.f, 0),
      Build<S2C_Battle_Zone_Random_CardDeck>(
          Me, 1, std::vector{Record<RandomCardDeckInfo>(1, Record<NetworkVeltrane::CardInfo>(Fighter, 1, 1), false)}),
      Build<S2C_Battle_Zone_Card_Swap>({.DestCardSlotType = CardSlotType::Battle,
          .DestCardSlotIndex = 2,
          .DestCardInfo = card,
          .SrcCardSlotType = CardSlotType::Deck,
          .SrcCardSlotIndex = 1,
          .SrcCardInfo = card}),
      Build<S2C_Battle_Zone_Card_Changed>(Other, CardSlotType::Battle, cards),
      Build<S2C_Battle_Zone_Placement_BattleTrap>({.TrapID = 1,
          .TrapCardID = Trap,
          .TrapCardGrade = 1,
          .TrapCardLevel = 1,
          .TrapPositionIndex = 3,
          .TrapCardSlotType = CardSlotType::Deck,
          .TrapCardSlotIndex = 1,
          .TrapCardInfo = card}),
      Build<S2C_Battle_Zone_Placement_UtilCard>({.UtilCardID = Util,
          .UtilCardGrade = 1,
          .UtilPositionIndex = 3,
          .UtilCardSlotType = CardSlotType::Deck,
          .UtilCardSlotIndex = 1,
          .UtilCardInfo = card}),
      Build<S2C_Battle_Zone_Change_State>(BattleGameState::Play, 1, 0.f, 3),
      Build<S2C_Battle_Zone_Create_Character>(units), Build<S2C_Battle_Zone_Character_Move>(0.1f, 1, 7, 2),
      Build<S2C_Battle_Zone_Character_Attack>({.PlayTime = 0.1f, .CharID = 1, .TargetID = 2, .PositionIndex = 2}),
      Build<S2C_Battle_Zone_Character_Damage>(
          {.PlayTime = 0.2f, .CharID = 1, .Damage = 50, .AttackCharID = 2, .SP = -1}),
      Build<S2C_Battle_Zone_Character_Die>(
          {.PlayTime = 0.3f, .CharID = 2, .PositionIndex = 17, .SoulPoint = 18, .UAID = Me}),
      Build<S2C_Battle_Zone_Update_SoulPoint>({.UAID = Me, .FinalSoulPoint = 72}),
      Build<S2C_Battle_Zone_Round_Info>({.State = BattleGameState::Wait,
          .Round = 1,
          .StateLimitTime = 30.f,
          .RemainStateLimitTime = 10.f,
          .EnemyDeckCardCount = 5,
          .SoulPoint = 72,
          .BattleCards = cards,
          .DeckCards = cards,
          .EnemyBattleCards = cards}),
      Build<S2C_Battle_Zone_Change_State>(BattleGameState::RoundEnd, 1, 0.f, 0)};
  std::mt19937 random(5);
  for (int i = 0; i < 1500; ++i) {
    const Packet& message = messages[static_cast<size_t>(i) % std::size(messages)];
    std::vector body(message.Body().begin(), message.Body().end());
    for (auto damaged_byte_count = random() % 4; damaged_byte_count-- > 0;)
      body[random() % body.size()] = static_cast<std::uint8_t>(random());
    engine::Guarded([&] { PacketHandler::Instance().DoAction({message.Id(), body}); });
    RunFrames(1, 0.04f);
  }
  EXPECT_TRUE(BattleManager::Current());
  SendSoulPoints(Me, 100, 100, 3);
  EXPECT_EQ(Battle().GetMyBattleUserInfo()->ChargedSoulPoint, 3);
}
