#include "battle_view/battle_ui.h"

#include "app/veltrane_app.h"
#include "battle_view/battle_figure.h"
#include "battle_view/effect_unit.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud_text.h"
#include "battle_view/soul_stone_object.h"
#include "core/prefab_const_data.h"
#include "engine/animator.h"
#include "engine/audio.h"
#include "engine/device.h"
#include "lobby/emoticon_menu.h"
#include "protocol/battle_zone_generated.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "tests/battle_view/battle_fixture.h"
#include "ui/line_glow.h"
#include "ui/ticker.h"
#include "ui/ui_tween_complete_check.h"

using namespace NetworkVeltrane;
using namespace tests;

namespace {

struct BattleUITest : BattleScreenTest {
  static int CountVisible(const List<Ref<Picture>>& marks) {
    return static_cast<int>(
        std::ranges::count_if(marks, [](const Ref<Picture>& mark) { return mark->object().active(); }));
  }
};

TEST_F(BattleUITest, EachPlayerSeesTheirOwnCellsInFront) {
  using enum WorldSlotType;
  const struct {
    BattleZoneType zone;
    BattleLocationType side;
    int map;
    std::array<WorldSlotType, 4> cells;  // expected types of the cells 0, 19, 20 and 39
    float line_z;                        // position of the glowing line between the player's cells and the enemy's
  } cases[] = {{BattleZoneType::PVP_Matching, BattleLocationType::South, 1, {Mine, Mine, Enemy, Enemy}, 0},
      {BattleZoneType::PVP_Matching, BattleLocationType::North, 1, {Enemy, Enemy, Mine, Mine}, 0},
      {BattleZoneType::Coop_Matching, BattleLocationType::South, 11, {Mine, Enemy, Enemy, Alliance}, -7.64f},
      {BattleZoneType::Coop_Matching, BattleLocationType::North, 11, {Alliance, Enemy, Enemy, Mine}, -7.64f}};
  for (const auto& test_case : cases) {
    EnterBattle(test_case.zone, test_case.side, test_case.map);
    if (screen().UIWorldSlotList.empty()) screen().RefreshBattleSlotSize(test_case.map);
    screen().UIWorldSlotPanel->SetActive(true);
    RunFrames(2, 0.02f);
    EXPECT_EQ(
        (std::array{Cell(0).BattleSlotType, Cell(19).BattleSlotType, Cell(20).BattleSlotType, Cell(39).BattleSlotType}),
        test_case.cells);
    const bool is_south = test_case.side == BattleLocationType::South;
    const Vector3 my_cell = engine::WorldPosition(Cell(is_south ? 0 : 39).object()),
                  enemy_cell = engine::WorldPosition(Cell(is_south ? 39 : 0).object());
    EXPECT_TRUE(my_cell.x < 0 && my_cell.z < 0 && enemy_cell.x > 0 && enemy_cell.z > 0)
        << my_cell.x << ' ' << my_cell.z;
    EXPECT_FLOAT_EQ(engine::WorldPosition(UI().lineGlow->object()).z, test_case.line_z);
  }
}

TEST_F(BattleUITest, GaugesShowSoulPointsLifeAndTime) {
  EnterBattle(BattleZoneType::PVP_Matching);
  EXPECT_FALSE(screen().EnemyNickNameText->rich) << "a tag in a player's name must not be applied";
  const int points_per_cell = Battle().SPGaugePoint;
  const struct {
    int soul_points, cells_before_animation, cells_after_animation;
    const char* text;
  } cases[] = {{2 * points_per_cell, 0, 2, "2/5"}, {points_per_cell, 1, 1, "1/5"}, {9 * points_per_cell, 1, 5, "5/5"},
      {-1, 0, 0, "0/5"}};
  for (const auto& test_case : cases) {
    screen().RefreshMySoulPoint(test_case.soul_points, false);
    EXPECT_EQ(CountVisible(screen().MySoulPointGaugeOn), test_case.cells_before_animation)
        << "the gauge's cells are emptied at once, but only filled when its animation ends";
    RunFrames(4);
    EXPECT_EQ(CountVisible(screen().MySoulPointGaugeOn), test_case.cells_after_animation);
    EXPECT_EQ(*screen().MySoulPointInfoText->text, test_case.text);
  }

  screen().RefreshEnemySoulPoint(2 * points_per_cell, /*is_gift=*/true);
  screen().RefreshEnemySoulPoint(points_per_cell, false);  // the partner spends the gift at once
  RunFrames(12);
  EXPECT_EQ(*screen().MyEnergyText->text, "1000/1000");
  EXPECT_EQ(*screen().EnemySoulPointInfoText->text, "1/5") << "the number before the purchase must not return";
  const int vibration_count = engine::Device::vibration_count;
  screen().UpdateMyEnergy(300, 1000);  // the player loses 300 life points; the maximum is 1000
  screen().UpdateMyEnergy(200, 1000);
  RunFrames(12);
  EXPECT_EQ(*screen().MyEnergyText->text, "500/1000");
  screen().UpdateMyEnergy(900, 1000);
  RunFrames(12);
  EXPECT_EQ(*screen().MyEnergyText->text, "0/1000");
  EXPECT_EQ(engine::Device::vibration_count, vibration_count + 1);  // the phone vibrates when all life is lost

  screen().ShowTimer(true);
  screen().RefreshTimer(0, 0, 0.02f);
  EXPECT_EQ(*screen().TimerGauge->fill, 0.f) << "there must be no division by a total time of 0";
}

TEST_F(BattleUITest, ClosingTheFightBannerTellsTheServerThatUnitsAreLoadedExceptInMazes) {
  FakeServer server;
  Connect(server);
  const auto report_count = [&] { return ReceivedRequests<C2S_Battle_Zone_CharacterLoad_Complete>(server).size(); };
  for (const auto& [zone, expects_report] :
      {std::pair(BattleZoneType::PVP_Matching, true), {BattleZoneType::PVE, false}}) {
    EnterBattle(zone, BattleLocationType::South, zone == BattleZoneType::PVE ? 101 : 1);
    Battle().StopRoutines();  // prevents the intro from starting
    const size_t before = report_count();
    screen().PlayRoundFightEffect();
    EXPECT_TRUE(screen().IsPlayRoundFightEffect());
    EXPECT_TRUE(WaitUntil([&] { return !screen().IsPlayRoundFightEffect(); }, 0.02f));
    EXPECT_EQ(report_count() - before, expects_report ? 1u : 0u);
  }
}

TEST_F(BattleUITest, BannersCloseWhenTheirLastAnimationEnds) {
  EnterBattle(BattleZoneType::PVP_Matching);
  for (const char* name : {"Intro_PVP", "Intro_CoOp", "Intro_Boss", "Intro_Fight", "Round_Normal", "Round_Hard"}) {
    const Ref<SceneObject> banner = PrefabConstData::Make(name, *screen().BattleEtcEffectObject);
    const double start = engine::Clock::now;
    const Ref checker = banner->Get<UITweenCompleteCheck>();
    RunFrames(1, 0.01f);
    ASSERT_TRUE(WaitUntil([&] { return checker->CheckTweenComplete(); }, 0.01f));
    const auto seconds = [&](const char* state) { return banner->Get<Animator>()->animations.Find(state)->Length(); };
    const double closing_time = engine::Clock::now - start + checker->CloseDelayTime;
    EXPECT_NEAR(closing_time, seconds("Stands") + seconds("Leaves"), 0.06) << name;
    banner->Destroy();
  }
}

TEST_F(BattleUITest, ADrawnRoundIsOnlyCalledADefeatInCoop) {
  const struct {
    BattleZoneType zone;
    int map;
    const char* word;
  } cases[] = {{BattleZoneType::PVP_Matching, 1, "Records_Draw"}, {BattleZoneType::PVE, 101, "Records_Draw"},
      {BattleZoneType::Coop_Matching, 11, "Records_Lose"}};
  for (const auto& [zone, map, word] : cases) {
    SCOPED_TRACE(static_cast<int>(zone));
    EnterBattle(zone, BattleLocationType::South, map);
    Battle().PlayBattelRoundResultEffect(BattleResultType::Draw);
    RunFrames(1, 0.02f);
    EXPECT_EQ(*screen().BattleRoundResultEffectObject->Find("Defeat")->Get<Label>()->text, TBL::Text(word));
  }
}

TEST_F(BattleUITest, SoulStonesShowAGemForEachCharge) {
  EnterBattle(BattleZoneType::PVP_Matching);
  SoulStoneObject& stone = *Battle().MySoulStoneObject;
  const auto visible_gems = [&] {
    return std::ranges::count_if(stone.SoulGems, [](const Ref<SceneObject>& gem) { return gem->active(); });
  };
  stone.UpdateSoulStoneCharge(2);
  EXPECT_EQ(visible_gems(), 0) << "the animation of the charge has not ended yet";
  RunFrames(10);
  EXPECT_EQ(visible_gems(), 2);
  const int max_charges = VeltraneApp::Instance().GetGameConstantDataIntValue("SoulCharging_Max");
  for (const auto* marks : {&screen().MySoulPointChargeOn, &screen().EnemySoulChargeIcons})
    EXPECT_EQ(marks->size(), max_charges) << "one mark for each possible charge";
  stone.UpdateSoulStoneCharge(max_charges);
  RunFrames(10);
  EXPECT_EQ(visible_gems(), 0) << "an effect on the avatar replaces all gems";
  stone.UpdateSoulStoneCharge(1);
  EXPECT_EQ(visible_gems(), 1);
  int hits = 0;
  stone.PlaySoulStonSkill(0, {&Battle(), [&hits] { ++hits; }}, nullptr);
  RunFrames(30);
  EXPECT_EQ(visible_gems(), 0);
  EXPECT_EQ(hits, 1);
}

TEST_F(BattleUITest, DamageNumbersShownTogetherDoNotOverlap) {
  EnterBattle(BattleZoneType::PVP_Matching);
  using enum HUDTextStyle;
  constexpr float SkillScale = 1.4f;  // the damage of skills is shown in larger numbers
  for (const HUDTextStyle style : {MyDamage, EnemyDamage}) {
    List<Ref<HUD_Text>> numbers;
    for (int i = 0; i < 5; ++i) {
      numbers.push_back(GameManager::Instance().GetPrintHUDText());
      numbers.back()->Enable("100", style, {0, 0, 0}, SkillScale);
    }
    RunFrames(3);
    for (size_t i = 0; i < numbers.size(); ++i)
      for (size_t j = 0; j < i; ++j) {
        const auto position = [&](size_t index) {
          return *numbers[index]->object().position + *numbers[index]->Flight->object().position;
        };
        const Vector3 a = position(i), b = position(j);
        const float size = numbers[i]->HudText->fontSize;
        EXPECT_TRUE(std::abs(a.x - b.x) > 2 * size || std::abs(a.y - b.y) > 0.8f * size) << i << ", " << j;
      }
  }
}

TEST_F(BattleUITest, EachKindOfBattleHasItsMusic) {
  using enum BattleZoneType;
  for (const auto& [zone, map, music] : {std::tuple(PVP_Matching, 1, "DuelMusic"), {PVE, 101, "MazeMusic"},
           {Coop_Matching, 11, "CoopMusic"}, {DeathMatchMode, 1, "BossMusic"}}) {
    EnterBattle(zone, BattleLocationType::South, map);
    Run(2);
    EXPECT_EQ(Sounds().BGMAudioSource->clip->name(), music);
  }
  EnterBattle(PVE, BattleLocationType::South, 101);
  // Simulates a player who reconnects in the last round. The banner that usually starts the round's music is not shown
  // then, but the music must still begin.
  Battle().RefreshRoundInfo(Battle().m_iMaxBattleRound);
  Run(2);
  EXPECT_EQ(Sounds().BGMAudioSource->clip->name(), "BossMusic");
}

TEST_F(BattleUITest, AnEmoticonPlaysItsSoundOnce) {
  EnterBattle(BattleZoneType::PVP_Matching, BattleLocationType::South, 1);
  std::string played_sounds;
  engine::Object listener;
  engine::Audio::started.Add({&listener, [&](engine::Audio::Sound sound) { played_sounds += sound.clip->path + " "; }});
  screen().PlayEmoticon(7000003, true);
  RunFrames(5, 0.02f);
  EXPECT_THAT(played_sounds, testing::EndsWith("Sound/NolloLaugh "));
  EXPECT_EQ(played_sounds.find("Nollo"), played_sounds.rfind("Nollo")) << "the sound must only be played once";
}

TEST_F(BattleUITest, SendingAnEmoticonClosesThePortraitsMenu) {
  EnterBattle(BattleZoneType::PVP_Matching);
  screen().OnClickMyPortrait();
  EmoticonMenu& emoticons = *screen().object().GetInChildren<EmoticonMenu>();
  emoticons.OnClickEmoticonMenuOpenToggle();
  emoticons.OnEmoticonClick(7000003);
  EXPECT_FALSE(screen().MyMenu->active() || screen().EmoticonMenu->active() || screen().NolloMenuBGEvent->shown());
}

TEST_F(BattleUITest, TheEffectOfAnInitialBuffIsShownUntilTheBuffEnds) {
  constexpr int Tortoise = 1003000;  // a unit that always begins with the buff Aggro
  EnterBattle(BattleZoneType::PVE, BattleLocationType::South, 101);
  const Ref<BattleCharacter> unit = Battle().CreateCharacter(1, Tortoise, 1, 1);
  const auto visible_effects = [&] {
    int count = 0;
    unit->object().EachInChildren<EffectUnit>([&](EffectUnit& effect) { count += effect.object().active(); });
    return count;
  };
  EXPECT_EQ(visible_effects(), 1);
  unit->DeleteApplyBuff(E_BUFFTYPE::Aggro);
  EXPECT_EQ(visible_effects(), 0);
}

TEST_F(BattleUITest, AUnitEndsOnlyItsOwnEffectOnACell) {
  EnterBattle(BattleZoneType::PVE, BattleLocationType::South, 101);
  const auto cast_skill = [](int id) {
    const auto caster = Battle().CreateCharacter(id, Fighter, 1, 1).As<BattleFigure>();
    RunFrames(1);
    caster->PlayCellSkillEffect(20 + id, 0);
    return caster;
  };
  const Ref<BattleFigure> first = cast_skill(1);
  // Most effects end after 3 seconds, and their objects are then used for other effects. But this effect lasts until
  // its unit changes its state. So the second unit must get a different object.
  RunFrames(30);
  const Ref<BattleFigure> second = cast_skill(2);
  ASSERT_TRUE(second->CellSkillEffect);
  first->SetWait(20);
  EXPECT_TRUE(second->CellSkillEffect->object().active());
  second->SetWait(21);
  EXPECT_FALSE(second->CellSkillEffect);
}

TEST_F(BattleUITest, TheGameSpeedIsResetAfterAFight) {
  const auto begin_fast_fight = [] {
    EnterBattle(BattleZoneType::PVE, BattleLocationType::South, 101);
    Battle().StopRoutines();  // prevents the intro from starting
    Battle().m_eCurrentBattleState = BattleGameState::Play;
    screen().OnClickPlayTimeScaleButton();
    EXPECT_EQ(engine::Clock::scale, 1.5f);
  };
  begin_fast_fight();
  Battle().AddBattleStateCommandInfo({BattleGameState::Result, false});  // as when the player gives up
  Battle().ProcessBattleStateCommand();
  EXPECT_EQ(engine::Clock::scale, 1);
  begin_fast_fight();
  engine::Scenes::Load("scene_empty");  // leaves the battle without a result, as after a lost connection
  EXPECT_EQ(engine::Clock::scale, 1);
}

TEST_F(BattleUITest, ASupportCardShowsTheAttackDamageThatItAdds) {
  EnterBattle(BattleZoneType::PVP_Matching);
  const Ref<BattleCharacter> unit = Battle().CreateCharacter(1, Fighter, 1, 1);
  unit->SupportCards.emplace_back(Support, 1, 1, E_CARDTYPE::Support);
  const float before = unit->GetCharacterStatValue(CharacterStat::AttackDamage);
  unit->SetApplySupportCard();
  const int added = static_cast<int>(unit->GetCharacterStatValue(CharacterStat::AttackDamage) - before);
  const auto shows = [&](const Ref<HUD_Text>& text) {
    return text->object().active() && text->HudText->text == std::to_string(added);
  };
  EXPECT_GT(added, 0);
  EXPECT_EQ(std::ranges::count_if(GameManager::Instance().HUD_Texts, shows), 1);
}

}  // namespace
