#include "battle_view/card.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "battle_view/slot.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"

using namespace TBL;

COMPONENT(Card, Component) {
  FIELDS(image, CardType, CardRatingBG, CardRating, Starts, AllStar, IconAtlas, BuffIconList)
  OPTIONAL(ShinyComponent)
}
COMPONENT(CardClassTooltip, Tooltip) { FIELDS(ClassName, ClassDesc) }

static constexpr Color CombineTint{1, 0.66f, 0.14f, 1}, White{1, 1, 1, 1};

static void SetSpriteOrHide(const Ref<Picture>& picture, const std::string& path) {
  picture->SetObjectActive(!path.empty());
  if (!path.empty()) picture->sprite = path;
}

void Card::OnCreated() { rectTransform = object().rectangle(); }

// On the field, all cards except support cards show their small picture.
static std::string PicturePath(const CardInfo& info, bool is_on_field) {
  const bool is_small = is_on_field && info.m_eCardType != E_CARDTYPE::Support;
  return CardPicture(info.m_iCardID, is_small ? CardPictureKind::Small : CardPictureKind::Deck, info.m_iCardGrade);
}

static std::string ClassIcon(const CARDDATA& card) {
  if (card.CardType == E_CARDTYPE::Monster) {
    const auto card_class = CARDCLASSDATA_TABLE::FindById(card.CardClassType);
    return card_class ? card_class->ImagePath : "";
  }
  const auto card_data = User().GetCardDataInfo(card.CardID);
  return card_data ? card_data->CardClassIcon_Path() : "";
}

void Card::SetCard(const CardInfo& info, bool is_on_field, bool is_shown) {
  const auto card = info.IsValid() ? CARDDATA_TABLE::FindById(info.m_iCardID) : nullptr;
  if (!card) return;
  const bool is_monster = card->CardType == E_CARDTYPE::Monster;
  // Monsters have the rating 0, but get the frame of rating 1.
  const auto frame = CARDRATINGFRAMEDATA_TABLE::FindById(is_monster ? std::max(card->CardRating, 1) : card->CardRating);
  if (frame) {
    SetSpriteOrHide(CardRating, is_on_field ? frame->BattleCardRatingFrame : frame->CardRatingFrame);
    SetSpriteOrHide(CardRatingBG, is_on_field ? frame->BattleCardRatingBG : frame->CardRatingBG);
  } else {
    CardRating->SetObjectActive(false);
    CardRatingBG->SetObjectActive(false);
  }
  if (const std::string path = PicturePath(info, is_on_field); !path.empty()) image->sprite = path;
  SetSpriteOrHide(CardType, ClassIcon(*card));
  const int star_count = static_cast<int>(Starts.size()), grade = info.m_iCardGrade;
  const bool has_highest_grade = grade >= star_count;
  for (int i = 0; i < star_count; ++i) Starts[i]->SetObjectActive(i < grade && !has_highest_grade);
  AllStar->SetActive(has_highest_grade);
  SetObjectActive(is_shown);
}

void Card::RefreshBuff(Ref<Slot> slot) {
  auto icon = BuffIconList.begin();
  for (const auto& [_, support] : slot->SupportCard) {
    if (icon == BuffIconList.end()) break;
    const auto grade =
        support.m_eCardType == E_CARDTYPE::Support ? SUPPORTGRADEDATA_TABLE::FindById(support.GradeDataID()) : nullptr;
    SetSpriteOrHide(*icon++, grade ? "Picture/" + IconAtlas + "/" + grade->PrefablPath : "");
  }
  for (; icon != BuffIconList.end(); ++icon) (*icon)->SetObjectActive(false);
}

void Card::SetEnableCombineEffect(bool is_enabled) {
  if (!CardRating) return;
  CardRating->color = is_enabled ? CombineTint : White;
  if (ShinyComponent) ShinyComponent->SetActive(is_enabled);
}

void CardClassTooltip::SetToolTip(int card_class_type, Vector3 position, SpriteAlignment pivot) {
  if (const auto card_class = CARDCLASSDATA_TABLE::FindById(card_class_type)) {
    ClassName->text = Text(card_class->ClassName);
    ClassDesc->text = Text(card_class->Tooltip);
  }
  tooltipPivot = pivot;
  SetObjectActive(true);
  SetPos(position);
}
