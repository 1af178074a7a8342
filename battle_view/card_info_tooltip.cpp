#include "battle_view/card_info_tooltip.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "battle_view/game_manager.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

using namespace TBL;

COMPONENT(CardInfoTooltip, Component) {
  FIELDS(PositionOffset, CharacterCardObject, SupportCardObject, MonsterCardObject)
  FIELDS(CharacterCard_CardInfo_BG, CharacterCard_RankImageBG, CharacterCard_RankImage, CharacterCard_CardClassType,
      CharacterCard_CardNameText, CharacterCard_DescText, CharacterCard_SkillDamage_INT, CharacterCard_SkillDamage_PER,
      CharacterCard_StarsObject, CharacterCard_StatListObject, CharacterCard_SupportInfoObject,
      CharacterCard_SupportBGList, CharacterCard_SupportIconList, CharacterCard_SupportNameList,
      CharacterCard_SupportStarList)
  FIELDS(SupportCard_CardInfo_BG, SupportCard_RankImageBG, SupportCard_RankImage, SupportCard_CardClassType,
      SupportCard_CardNameText, SupportCard_DescText, SupportCard_StarsObject)
  FIELDS(MonsterCard_CardInfo_BG, MonsterCard_CardClassType, MonsterCard_CardNameText, MonsterCard_DescText,
      MonsterCard_StarsObject)
  OPTIONAL(BackGround)
  CALLS(OnClickBackground)
}

static constexpr Color White{1, 1, 1}, EnemyName{1, 0.5f, 0.5f}, MyName{0.5f, 1, 1};
static constexpr Vector2 PanelSize{804, 480}, PanelSizeWithSupports{804, 620};
static const std::string EnemyRankBackground = "ImageResource/Deck_info/tier_back_red",
                         MyRankBackground = "ImageResource/Deck_info/tier_back";

void CardInfoTooltip::OnStart() { RefreshCardInfoTooltip(); }

void CardInfoTooltip::SetCardInfoTooltipInfo(int card_id, int card_grade, int card_level,
    const List<TooltipCardSupportInfo>& supports, bool is_enemy, float position_y, Action<> close_callback) {
  CardID = card_id;
  CardGrade = card_grade;
  CardLevel = card_level;
  IsEnemyCard = is_enemy;
  Position_Y = position_y;
  CloseAction = std::move(close_callback);
  SupportList.clear();
  for (const TooltipCardSupportInfo& support : supports)
    if (support.SupportCardID > 0 && support.SupportCardGrade > 0) SupportList.push_back(support);
}

void CardInfoTooltip::SetVisible(bool is_visible) {
  SetObjectActive(is_visible);
  if (is_visible)
    RefreshCardInfoTooltip();
  else
    std::exchange(CloseAction, nullptr)();
}

void CardInfoTooltip::RefreshTooltipObject(E_CARDTYPE card_type) {
  const bool is_character = card_type == E_CARDTYPE::Character, is_monster = card_type == E_CARDTYPE::Monster;
  CharacterCardObject->SetActive(is_character);
  MonsterCardObject->SetActive(is_monster);
  SupportCardObject->SetActive(!is_character && !is_monster);
}

void CardInfoTooltip::RefreshCardInfoTooltip() {
  const auto card = CARDDATA_TABLE::FindById(CardID);
  if (!card) {
    SetVisible(false);
    return;
  }
  RefreshTooltipObject(card->CardType);
  switch (card->CardType) {
    case E_CARDTYPE::Character: ShowCharacter(*card); break;
    case E_CARDTYPE::Monster: ShowMonster(*card); break;
    default: ShowOtherCard(*card); break;
  }
}

static void ShowStars(const SceneObject& stars, int grade) {
  for (SceneObject* star : stars.children()) star->SetActive(grade-- > 0);
}
static void ShowClass(Picture& icon, const CARDDATA& card) {
  if (const auto card_class = CARDCLASSDATA_TABLE::FindById(card.CardClassType)) icon.sprite = card_class->ImagePath;
}

void CardInfoTooltip::ShowMonster(const CARDDATA& card) {
  MonsterCard_CardNameText->color = White;
  if (const auto monster = MONSTERDATA_TABLE::FindById(CardID)) {
    MonsterCard_CardNameText->text = Text(monster->MonsterName);
    MonsterCard_DescText->text = Text(monster->MonsterInfo);
  }
  ShowClass(*MonsterCard_CardClassType, card);
  ShowStars(*MonsterCard_StarsObject, CardGrade);
  PlacePanel(*MonsterCardObject, MonsterCard_CardInfo_BG);
}

void CardInfoTooltip::ShowOtherCard(const CARDDATA& card) {
  if (const auto card_data = User().GetCardDataInfo(CardID)) {
    SupportCard_RankImage->sprite = card_data->RatingIcon_Path();
    SupportCard_CardNameText->color = card_data->RatingColor();
  }
  SupportCard_CardNameText->text = Text(card.CardName);
  ShowClass(*SupportCard_CardClassType, card);
  ShowStars(*SupportCard_StarsObject, CardGrade);
  SupportCard_DescText->text = UIManager::GetCardSkillDescription(CardID, StatsKey(CardID, CardGrade, CardLevel));
  PlacePanel(*SupportCardObject, SupportCard_CardInfo_BG);
}

void CardInfoTooltip::ShowCharacter(const CARDDATA& card) {
  const int stats_id = StatsKey(CardID, CardGrade, CardLevel);
  RefreshCharacterStatSupportAddInfo();
  CharacterCard_RankImageBG->sprite = IsEnemyCard ? EnemyRankBackground : MyRankBackground;
  if (const auto card_data = User().GetCardDataInfo(CardID))
    CharacterCard_RankImage->sprite = card_data->RatingIcon_Path();
  CharacterCard_CardNameText->color = IsEnemyCard ? EnemyName : MyName;
  CharacterCard_CardNameText->text = Text(card.CardName);
  ShowClass(*CharacterCard_CardClassType, card);
  ShowStars(*CharacterCard_StarsObject, CardGrade);
  CharacterCard_DescText->text = UIManager::GetCardSkillDescription(CardID, stats_id);
  CharacterCard_SkillDamage_INT->text = GetCharacterStatSupportAddInfo(E_APPLYSTATTYPE::SkillDamage_INT);
  CharacterCard_SkillDamage_PER->text = GetCharacterStatSupportAddInfo(E_APPLYSTATTYPE::SkillDamage_PER);
  for (SceneObject* line : std::vector(CharacterCard_StatListObject->children())) line->Destroy();
  if (const auto stats = STATSDATA_TABLE::FindById(stats_id)) ShowStats(*stats);
  ShowAttachedSupports();
  CharacterCard_CardInfo_BG->object().rectangle()->SetSize(SupportList.empty() ? PanelSize : PanelSizeWithSupports);
  PlacePanel(*CharacterCardObject, CharacterCard_CardInfo_BG);
}

void CardInfoTooltip::ShowStats(const STATSDATA& stats) {
  using enum E_APPLYSTATTYPE;
  // Adds a line with two stats and their bonuses from support cards. `bonuses` contains the types of these bonuses: the
  // fixed bonus and the percentage of the first stat, then those of the second stat.
  const auto add_line = [this](const char* icon, const char* name, const std::string& value_1,
                            const std::string& value_2, std::array<E_APPLYSTATTYPE, 4> bonuses) {
    const Ref<SceneObject> line = PrefabConstData::Make("StatInfo", *CharacterCard_StatListObject);
    if (!line) return;
    const auto bonus = [&](size_t index) { return GetCharacterStatSupportAddInfo(bonuses[index]); };
    line->Get<StatInfo>()->SetStatData(
        std::string("ImageResource/Info_icon/") + icon, name, value_1, value_2, bonus(0), bonus(1), bonus(2), bonus(3));
  };
  const auto text = [](const char* format, const auto&... values) { return engine::Format(format, values...); };
  add_line("info-icon_attack", "PVP_Tooltip_Status_0603", text("{0}", stats.AttackDamage),
      text("{0:0.0#}s", stats.AttackSpeed), {AttackDamage_INT, AttackDamage_PER, AttackSpeed_INT, AttackSpeed_PER});
  add_line("info-icon_HP", "PVP_Tooltip_Status_0102", text("{0}", stats.MaxHP),
      text("{0}/{1}", stats.StartSp, stats.MaxSp), {HP_INT, HP_PER, SP_INT, SP_PER});
  add_line("skill-icon_critical-percent", "PVP_Tooltip_Status_0910", text("+{0}%", stats.CriticalStrikeChance),
      text("+{0}%", stats.CriticalDamage * 100),
      {CriticalStrikeChance_INT, CriticalStrikeChance_PER, CriticalDamage_INT, CriticalDamage_PER});
  add_line("info-icon_defense", "PVP_Tooltip_Status_0708", text("{0}", stats.Armor), text("{0}", stats.SkillArmor),
      {Armor_INT, Armor_PER, SkillArmor_INT, SkillArmor_PER});
}

void CardInfoTooltip::ShowAttachedSupports() {
  CharacterCard_SupportInfoObject->SetActive(!SupportList.empty());
  for (size_t i = 0; i < CharacterCard_SupportBGList.size(); ++i) {
    const auto card = i < SupportList.size() ? CARDDATA_TABLE::FindById(SupportList[i].SupportCardID) : nullptr;
    const auto frame = card ? CARDRATINGFRAMEDATA_TABLE::FindById(card->CardRating) : nullptr;
    CharacterCard_SupportBGList[i]->SetObjectActive(bool(frame));
    if (!frame) continue;
    CharacterCard_SupportBGList[i]->sprite = frame->BattleCardRatingBG;
    CharacterCard_SupportIconList[i]->sprite = CardPicture(card->CardID, CardPictureKind::LevelUp);
    CharacterCard_SupportNameList[i]->text = Text(card->CardName);
    ShowStars(*CharacterCard_SupportStarList[i], SupportList[i].SupportCardGrade);
  }
}

// Places the panel above the card or, if there is no room, at the top of the screen. `background` has the panel's size.
void CardInfoTooltip::PlacePanel(SceneObject& panel, const Ref<Picture>& background) {
  const float half_height = background->object().rectangle()->rect().height / 2,
              screen_top = engine::AreaOf(GameManager::Instance().UICanvas->object()).height / 2;
  const float y = Position_Y + half_height + PositionOffset;
  panel.position = Vector3{0, y + half_height + PositionOffset < screen_top ? y : screen_top - half_height, 0};
}

// ---- bonuses from support cards ----

void CardInfoTooltip::RefreshCharacterStatSupportAddInfo() {
  DicCharacterStatSupportAddInfoList.clear();
  for (const TooltipCardSupportInfo& support : SupportList) {
    const auto stats =
        STATSDATA_TABLE::FindById(StatsKey(support.SupportCardID, support.SupportCardGrade, support.SupportCardLevel));
    if (!stats) continue;
    for (const int id : stats->List) {
      const auto bonus = PLUSSTATSDATA_TABLE::FindById(id);
      if (!bonus || bonus->ApplyStatType == E_APPLYSTATTYPE::None || bonus->ApplyText.empty()) continue;
      const int value = std::atoi(bonus->ApplyText.c_str());  // atoi ignores a percent sign after the number
      StatValueAddInfo& sum = DicCharacterStatSupportAddInfoList[bonus->ApplyStatType];
      sum.AddApplyStatType = bonus->ApplyStatType;
      sum.AddApplyValue += bonus->ApplyStatVarType == 0 ? value : -value;
    }
  }
}

std::string CardInfoTooltip::GetCharacterStatSupportAddInfo(E_APPLYSTATTYPE type) const {
  const auto found = DicCharacterStatSupportAddInfoList.find(type);
  return found == DicCharacterStatSupportAddInfoList.end() ? "" : found->second.GetStatAddValueText();
}
