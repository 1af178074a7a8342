#include "ui/item_icon.h"

#include "engine/format.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/item_tables.h"
#include "ui/tooltip_manager.h"

COMPONENT(ItemIcon, Icon) {
  OPTIONAL(Image, BackImage, DisableRecvImage, CountText, LevelText, TooltipOn)
  OPTIONAL(CountOverReward, CountOverRewardIcon, CountOverRewardText)
}

static const std::string RewardBackground = "ImageResource/Load/maze_reward_back";
static const std::string UnknownMonster = "ImageResource/Load/maze_monster_Q";
static const std::string UnknownClass = "ImageResource/CardFram/symbol back_C";

static void Show(const Ref<Label>& label, bool shown, const std::string& text = "") {
  if (!label) return;
  label->SetObjectActive(shown);
  if (shown) label->text = text;
}

void ItemIcon::ResetIcon(int id, IconType type, SpriteAlignment pos, SpriteAlignment pivot) {
  ID = id;
  iconType = type;
  tooltipPos = pos;
  tooltipPivot = pivot;
  if (type == IconType::Card) tooltipPos = SpriteAlignment::TopCenter;  // tooltips of cards always open above
  unknown = false;
  if (BackImage) {
    if (!original_background_) original_background_ = BackImage->sprite;
    BackImage->sprite = *original_background_;
  }
  SetCountOverRewardInfo(false, 0, 0);
  Show(LevelText, false);
}

std::string AmountPicture(UserItemType type, int count, AmountPictureKind kind) {
  struct Currency {
    int medium;                  // the smallest amount with the medium picture
    int large;                   // the smallest amount with the large picture
    const char* pictures[3][3];  // for each AmountPictureKind: small, medium, large
  };
  static constexpr Currency Gold{1000, 3000,
      {{"icon_coin_handful", "icon_coin_pocket", "icon_coin_box"},
          {"icon_coin_handful", "icon_coin_pocket", "icon_coin_box"},
          // The names of two pictures are swapped: card_coin_Box shows a pocket, and card_coin_pocket shows a box.
          {"card_coin_handful", "card_coin_Box", "card_coin_pocket"}}};
  static constexpr Currency Jewels{400, 1000,
      {{"icon_crystal_handful", "icon_crystal_pocket", "icon_crystal_Box"},
          {"icon_crystal_handful", "icon_crystal_pocket", "icon_crystal_VipBoxl"},
          {"card_crystal_handful", "card_crystal_pocket", "card_crystal_Box"}}};
  const Currency& currency = type == UserItemType::Gold ? Gold : Jewels;
  int size = 0;
  if (count >= currency.medium) size = 1;
  if (count >= currency.large) size = 2;
  return std::string("ImageResource/Item/") + currency.pictures[static_cast<int>(kind)][size];
}

void ItemIcon::SetIcon(int item_id, int item_count, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot,
    bool /*shows_placeholder*/, bool is_battle_result_reward) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(item_id);
  ResetIcon(item_id, item ? static_cast<IconType>(item->ItemType) : IconType::None, tooltip_position, tooltip_pivot);
  Count = item_count;
  Show(CountText, item_count != 1, engine::ToText(item_count));
  if (!Image || !item) return;
  switch (item->ItemType) {
    case UserItemType::Gold:
    case UserItemType::Cash:
    case UserItemType::ChargedCash:
      Image->sprite = AmountPicture(item->ItemType, item_count, AmountPictureKind::Icon);
      break;
    case UserItemType::Card: ShowCard(item_id, is_battle_result_reward); break;
    case UserItemType::CardPack:
      if (BackImage && BackImage->sprite->empty()) BackImage->sprite = RewardBackground;
      [[fallthrough]];
    default: Image->sprite = item->ImagePath;
  }
}

void ItemIcon::ShowCard(int card_id, bool on_battle_result) {
  const auto card = TBL::CARDDATA_TABLE::FindById(card_id);
  if (!card) return;
  if (Image) Image->sprite = TBL::CardPicture(card_id, TBL::CardPictureKind::Small);
  const auto frame = TBL::CARDRATINGFRAMEDATA_TABLE::FindById(card->CardRating);
  if (!frame || !BackImage) return;
  const std::string& background = on_battle_result ? frame->Result_CardRatingBG : frame->BattleCardRatingBG;
  if (!background.empty()) BackImage->sprite = background;
}

void ItemIcon::SetRecordCardIcon(int card_id, int card_level, SpriteAlignment tooltip_position,
    SpriteAlignment tooltip_pivot, bool /*shows_placeholder*/) {
  // ResetIcon does this, too, but isn't called below if the item is not a card.
  unknown = false;
  SetCountOverRewardInfo(false, 0, 0);
  const auto item = TBL::ITEMDATA_TABLE::FindById(card_id);
  if (!item || item->ItemType != UserItemType::Card) return;
  ResetIcon(card_id, IconType::Card, tooltip_position, tooltip_pivot);
  Level = card_level;
  Show(CountText, false);
  Show(LevelText, card_level > 0, engine::Format("Lv{0}", card_level));
  ShowCard(card_id, false);
}

// Fills the icon with the picture at `path`, or with the placeholder if `path` is empty. If `unknown` is set, ignores
// `path`, and shows the placeholder in its original size.
void ItemIcon::ShowPicture(const std::string& path, const std::string& placeholder) {
  if (!Image) return;
  Image->sprite = unknown || path.empty() ? placeholder : path;
  if (unknown) {
    Image->SetNativeSize();
    return;
  }
  Image->object().rectangle()->sizeDelta = Vector2();
  Image->object().position = Vector3();
}

void ItemIcon::SetMonsterIcon(
    int monster_id, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot, bool shows_placeholder) {
  ResetIcon(monster_id, IconType::Monster, tooltip_position, tooltip_pivot);
  unknown = shows_placeholder;
  if (BackImage) BackImage->sprite = RewardBackground;
  const auto monster = TBL::MONSTERDATA_TABLE::FindById(monster_id);
  ShowPicture(monster ? monster->Small_IconPath : "", UnknownMonster);
}

void ItemIcon::SetCardClassIcon(
    int class_type, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot, bool shows_placeholder) {
  ResetIcon(class_type, IconType::CardClass, tooltip_position, tooltip_pivot);
  unknown = shows_placeholder;
  if (BackImage) BackImage->color = Color{1, 1, 1, 0};
  const auto card_class = TBL::CARDCLASSDATA_TABLE::FindById(class_type);
  ShowPicture(card_class ? card_class->ImagePath : "", UnknownClass);
}

void ItemIcon::SetCountOverRewardInfo(bool show, int item_id, int item_count) {
  if (CountOverReward) CountOverReward->SetActive(show);
  if (!show || item_id <= 0 || item_count <= 0) return;
  const auto item = TBL::ITEMDATA_TABLE::FindById(item_id);
  if (item && CountOverRewardIcon) CountOverRewardIcon->sprite = item->ImagePath;
  if (CountOverRewardText) CountOverRewardText->text = engine::Format("+ {0}", item_count);
}

void ItemIcon::ShowDisableRecvImage() {
  if (DisableRecvImage) DisableRecvImage->SetObjectActive(true);
}

void ItemIcon::OnClick() {
  if (!TooltipOn) return;
  TooltipManager& tooltips = TooltipManager::Instance();
  const auto open = [this](const Ref<Tooltip>& tooltip) {
    if (tooltip) tooltip->SetToolTip(ID, GetTooltipWorldPos(), tooltipPivot);
  };
  switch (iconType) {
    case IconType::None:
      if (string_ID.empty()) return;
      if (const Ref<Tooltip> tooltip = tooltips.GetTextTooltip())
        tooltip->SetToolTip(string_ID, GetTooltipWorldPos(), tooltipPivot);
      return;
    case IconType::Card:
      if (ID != 0) open(tooltips.GetCardTooltip());
      break;
    case IconType::CardPack:
      if (ID != 0) open(tooltips.GetCardPackTooltip());
      break;
    case IconType::Monster:
      if (!unknown) open(tooltips.GetMonsterTooltip());
      break;
    case IconType::CardClass:
      if (!unknown) open(tooltips.GetCardClassTooltip());
      break;
    default: break;
  }
}
