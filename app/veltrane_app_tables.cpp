#include <ranges>

#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/font.h"
#include "lobby/forbidden_word_manager.h"
#include "table_key.h"
#include "tables/any_table.h"
#include "tables/cipher.h"
#include "tables/text_tables.h"

namespace {

// The names of the tables, in the order in which they are loaded. The second MAZEREWARDDATA only loads the same rows
// again.
constexpr std::string_view TableOrder =
    "CARDDATA CHARACTERGRADEDATA SUPPORTGRADEDATA SUPPORTLEVELDATA CHARACTERLEVELDATA SKILLDATA BUFFDATA "
    "BATTLEROUNDRESULTDATA BATTLEROUNDDATA ACTIONDATA CHARACTERCOMMONDATA BUFF_EFFECT_PREFAB TRAPGRADEDATA "
    "TRAPCOMMONDATA TRAPLEVELDATA MAZETHEMEDATA MAZEMAPDATA BATTLEMAPCOMMONDATA ITEMDATA CARDPACKDATA MONSTERDATA "
    "STRINGTABLEDATA UTILCOMMONDATA UTILGRADEDATA UTILLEVELDATA SOUNDDATA QUESTDATA QUESTSLOTDATA "
    "QUESTREFRESHDATA DAILYREWARDDATA MAZEREWARDDATA CARDRATINGFRAMEDATA CARDUPGRADEDATA STATSDATA PLUSSTATSDATA "
    "MASTERYDATA MASTERYDETAILDATA NOLLOLEVELDATA GAMECONSTANTDATA MAZEREWARDDATA CLASSDATA TROPHYCOLLECTREWARD "
    "ITEMIMAGEDATA COOPTHEMEDATA COOPMAPDATA COOPREWARDDATA CARDCLASSDATA SEASONPASSDATA EMOTICONDATA "
    "LOADINGTIPDATA CLASSPACKAGEDATA CARDPACKAGEDATA ALLPACKAGEDATA LVUPPACKAGEDATA PACKAGEDATA SHOPDATA "
    "BONUSSHOPSEQDATA BONUSSHOPRANDOMDATA ITEMSHOPIMAGEDATA PRODUCTDATA PACKAGESHOPDATA SEASONPASSSHOPDATA "
    "AVATARINFODATA SEASONDATA AVATARCARDRATINGFRAMEDATA AVATAR_ANIMATIONDATA RANKINGFRAMEDATA RANKINGLOADINGDATA "
    "ATTENDANCEDATA ATTENDANCEREWARDDATA BADGEDATA CARDPACKHELPDATA CARDPACKPERDETAILDATA NOTICEDATA "
    "CHAPTERMISSIONDATA SUBMISSIONDATA MISSIONDATA EVENTMODEDATA EVENTMODEAIDATA INVITEFRIENDREWARDDATA "
    "RANDOMDECKREWARDDATA DEATHMATCHREWARDDATA";

engine::AssetRef LoadTextAsset(const std::string& name) {
  engine::AssetRef asset = ResourceManager::Instance().LoadAsset(name, engine::AssetKind::Text);
  if (!asset) throw std::runtime_error("the file is missing");
  return asset;
}

}  // namespace

constexpr std::string_view VeltraneApp::TABLE_ENCRYPT_KEY = TableKey,
                           VeltraneApp::KEY = TABLE_ENCRYPT_KEY.substr(0, 16);

std::string VeltraneApp::Decrypt128(std::string_view encrypted_text) {
  return TableCipher::Decrypt(encrypted_text, KEY);
}

std::string VeltraneApp::LoadTable(const std::string& name) { return Decrypt128(LoadTextAsset(name)->bytes); }

template <class Table>
static void LoadIfPresent(const std::string& name) {
  if (!ResourceManager::Instance().LoadAsset(name, engine::AssetKind::Text)) return;
  Table::Clear();
  Table::LoadFromJson(VeltraneApp::LoadTable(name));
}

void VeltraneApp::LoadTitleScreenTables() {
  LoadIfPresent<TBL::STRINGTABLEDATA_TABLE>(GetStringTableFileName());
  LoadIfPresent<TBL::SOUNDDATA_TABLE>("SOUNDDATA");  // needed by the buttons of the title screen
}

// Returns the letters that occur most often in the game's texts, for Font::SetLettersToPreload.
static std::u32string MostFrequentLetters() {
  constexpr size_t MaxLetterCount = 400;
  std::map<char32_t, int> counts;
  for (const auto& row : TBL::STRINGTABLEDATA_TABLE::RowsRef())
    for (size_t index = 0; index < row->Description.size();) ++counts[engine::NextLetter(row->Description, index)];
  std::vector<std::pair<int, char32_t>> counts_and_letters;
  for (const auto& [letter, count] : counts)
    if (letter > ' ') counts_and_letters.emplace_back(count, letter);
  std::ranges::sort(counts_and_letters, std::greater());
  std::u32string letters;
  for (const auto& [_, letter] :
      std::span(counts_and_letters).first(std::min(MaxLetterCount, counts_and_letters.size())))
    letters += letter;
  return letters;
}

std::string VeltraneApp::TableLoad() {
  std::string current_file = "FILTERLINGWORDDATA";
  try {
    ForbiddenWordManager::Instance().ReRoad_ForbiddenWordTable();
    for (const auto word : std::views::split(TableOrder, ' ')) {
      const std::string_view table_name(word.begin(), word.end());
      const AnyTable& table = AnyTable::Named(table_name);
      current_file = table_name == "STRINGTABLEDATA" ? GetStringTableFileName() : table_name;
      table.clear();
      table.load(LoadTable(current_file));
      if (table_name == "GAMECONSTANTDATA") InitializeGameConstantData();
    }
    current_file = "PREFAB_CONST_DATA";
    PrefabConstData::SetData(LoadTextAsset(current_file)->bytes);
    engine::Font::SetLettersToPreload(MostFrequentLetters());
  } catch (const std::exception& fault) {
    engine::LogError(fmt::format("can't load the table {}: {}", current_file, fault.what()));
    return current_file;
  }
  return "";
}

void VeltraneApp::InitializeGameConstantData() {
  DicGameConstantDataInfo.clear();
  for (const auto& row : TBL::GAMECONSTANTDATA_TABLE::RowsRef()) DicGameConstantDataInfo[row->Name] = row;
}

int VeltraneApp::GetGameConstantDataIntValue(std::string_view name) const {
  const auto found = DicGameConstantDataInfo.find(name);
  return found == DicGameConstantDataInfo.end() ? 0 : found->second->IntValue;
}

float VeltraneApp::GetGameConstantDataFloatValue(std::string_view name) const {
  const auto found = DicGameConstantDataInfo.find(name);
  return found == DicGameConstantDataInfo.end() ? 0 : found->second->FloatValue;
}
