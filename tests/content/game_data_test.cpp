// Tests how the content tool reads JSON files, and whether the data tables fit the code and each other.
#include <set>

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "app/veltrane_app.h"
#include "backend/game/deeds.h"
#include "backend/game/rewards.h"
#include "content/tool/json_files.h"
#include "tables/any_table.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/mission_tables.h"
#include "tables/quest_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace TBL;

struct Spell {
  int power = 0;
  content::Named<E_BUFFTYPE> type;
  List<content::Named<E_UTILTYPE>> uses;
};
RECORD(Spell, power, type, uses)

TEST(ReadJsonFileAs, ReadsEnumeratorsByNameAndRefusesUnknownNames) {
  const tests::TemporaryFolder folder;
  const auto read = [&](std::string_view text) {
    return content::ReadJsonFileAs<List<Spell>>(folder.Write("spells.json", text));
  };
  const auto spells = read(R"([{"type": "SkillDamageCutBuff", "uses": ["AddSoulPoint"]}, {"power": 2}])");
  EXPECT_EQ(spells[0].type, E_BUFFTYPE::SkillDamageCutBuff);
  EXPECT_EQ(spells[0].uses[0], E_UTILTYPE::AddSoulPoint);
  EXPECT_EQ(spells[1].type, E_BUFFTYPE{});

  const struct {
    std::string_view text, fault;
  } cases[] = {{R"([{"power": 1}, {"powr": 2}])", "powr"}, {R"([{"type": "Stunn"}])", "Stunn"},
      {R"([{"uses": ["DrawCardUP", "Draw"]}])", "Draw"}, {R"([{"type": 7}])", "type"},
      {R"([{"power": 1}, {"power": "2"}])", "entry 2: power"}};
  for (const auto& [text, fault] : cases)
    EXPECT_THAT([&] { read(text); }, testing::ThrowsMessage<std::exception>(
                                         testing::AllOf(testing::HasSubstr("spells.json"), testing::HasSubstr(fault))));
}

struct GameData : testing::Test {
  GameData() {
    VeltraneApp::Instance().UseLanguageType = SystemLanguage::Korean;
    EXPECT_EQ(VeltraneApp::Instance().TableLoad(), "");
  }
  ~GameData() override {
    for (const AnyTable& table : AnyTable::All()) table.clear();
    VeltraneApp::Reset();
  }
  tests::PackedContent content;
};

TEST_F(GameData, UsesAllKindsOfSkillsBuffsAndActionsThatBattlesSupport) {
  std::set<E_TARGETRANGETYPE> target_ranges;
  std::set<E_SKILLTYPE> skills;
  std::set<E_BUFFTYPE> buffs;
  std::set<E_REITERATIONTYPE> repetitions;
  std::set<E_ACTIONTYPE> actions;
  for (const auto& row : SKILLDATA_TABLE::RowsRef()) {
    target_ranges.insert(row->TargetRangeType);
    skills.insert(row->SkillType);
  }
  for (const auto& row : BUFFDATA_TABLE::RowsRef()) {
    buffs.insert(row->BuffType);
    repetitions.insert(row->ReiterationType);
  }
  for (const auto& row : ACTIONDATA_TABLE::RowsRef()) {
    target_ranges.insert(row->TargetRangeType);
    actions.insert(row->ActionType);
  }

  const auto missing = []<class E>(const std::set<E>& used) {
    std::string names;
    for (size_t value = 0; value < content::enumerator_names<E>.size(); ++value)
      if (!content::enumerator_names<E>[value].empty() && !used.contains(static_cast<E>(value)))
        names.append(content::enumerator_names<E>[value]) += ' ';
    return names;
  };
  EXPECT_EQ(missing(target_ranges) + missing(skills) + missing(buffs) + missing(repetitions) + missing(actions), "");
}

TEST_F(GameData, CardsShowTheHealthAndAttackThatUnitsHaveInBattles) {
  for (const auto& card : CARDDATA_TABLE::RowsRef()) {
    if (card->CardType != E_CARDTYPE::Character && card->CardType != E_CARDTYPE::Monster) continue;
    for (int grade = 1; grade <= 5; ++grade)
      for (int level = 2; level <= 15; ++level) {  // level 1 adds nothing, so it has no rows in CHARACTERLEVELDATA
        const auto base = CHARACTERGRADEDATA_TABLE::FindById(GradeKey(card->CardID, grade));
        const auto added = CHARACTERLEVELDATA_TABLE::FindById(LevelKey(card->CardID, level));
        const auto shown = STATSDATA_TABLE::FindById(StatsKey(card->CardID, grade, level));
        ASSERT_EQ(base->MaxHP + added->MaxHP, shown->MaxHP) << shown->ID;
        ASSERT_EQ(base->AttackDamage + added->AttackDamage, shown->AttackDamage) << shown->ID;
      }
  }
}

TEST_F(GameData, SkillTextsHaveAPlaceholderForEachBonus) {
  for (const auto& card : CARDDATA_TABLE::RowsRef()) {
    if (card->CardType == E_CARDTYPE::Monster) continue;
    const size_t bonuses = STATSDATA_TABLE::FindById(StatsKey(card->CardID, 1, 1))->List.size();
    EXPECT_LE(bonuses, 4u) << card->CardSkillInfo;
    const std::string text = Text(card->CardSkillInfo);
    for (size_t index = 0; index < 5; ++index)
      EXPECT_EQ(text.find(fmt::format("{{{}}}", index)) != text.npos, index < bonuses) << text;
  }
}

TEST_F(GameData, QuestsAndMissionsThatOnlyCountDuelsSaySo) {
  constexpr int Duel = static_cast<int>(backend::DeedMode::Duel);
  const std::pair<SystemLanguage, const char*> words[] = {
      {SystemLanguage::Korean, "대전"}, {SystemLanguage::English, "duel"}};
  for (const auto& [language, word] : words) {
    VeltraneApp::Instance().UseLanguageType = language;
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    for (const auto& quest : QUESTDATA_TABLE::RowsRef())
      if (quest->QuestMode == Duel) EXPECT_THAT(Text(quest->QuestInfoID), testing::HasSubstr(word));
    for (const auto& mission : SUBMISSIONDATA_TABLE::RowsRef())
      if (mission->MissionMode == Duel) EXPECT_THAT(Text(mission->SubInfoText), testing::HasSubstr(word));
  }
}

TEST_F(GameData, OpenedPacksContainAtMostTheEightThingsThatTheScreenShows) {
  for (const auto& pack : CARDPACKDATA_TABLE::RowsRef()) {
    backend::Account account;
    const backend::OpenedPack opened = backend::OpenPack(account, pack->CardPackID, pack->Class);
    EXPECT_LE(opened.items.size() + opened.cards.size(), 8u) << pack->PackOpenID;
  }
}
