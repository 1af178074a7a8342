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

static void Show(const Ref<Picture>& picture, const std::string& path) {
  picture->SetObjectActive(!path.empty());
  if (!path.empty()) picture->sprite = path;
}

void Card::OnCreated() { rectTransform = object().rectangle(); }

// A support card is never placed on the field by itself, so it only has the picture for the hand.
static std::string PicturePath(const CardInfo& info, bool on_field) {
  const bool small = on_field && info.m_eCardType != E_CARDTYPE::Support;
  return CardPicture(info.m_iCardID, small ? CardLook::Small : CardLook::Deck, info.m_iCardGrade);
}

static std::string ClassIcon(const CARDDATA& card) {
  if (card.CardType == E_CARDTYPE::Monster) {
    const auto card_class = CARDCLASSDATA_TABLE::FindById(card.CardClassType);
    return card_class ? card_class->ImagePath : "";
  }
  const auto& owned_cards = User().CardDataDic;
  const auto record = owned_cards.find(card.CardID);
  return record != owned_cards.end() ? record->second->CardClassIcon_Path() : "";
}

void Card::SetCard(const CardInfo& Info, bool isBattleSlot, bool isActive) {
  const auto card = Info.IsValid() ? CARDDATA_TABLE::FindById(Info.m_iCardID) : nullptr;
  if (!card) return;
  const bool monster = card->CardType == E_CARDTYPE::Monster;
  const auto frame = CARDRATINGFRAMEDATA_TABLE::FindById(monster ? std::max(card->CardRating, 1) : card->CardRating);
  Show(CardRating, !frame ? "" : isBattleSlot ? frame->BattleCardRatingFrame : frame->CardRatingFrame);
  Show(CardRatingBG, !frame ? "" : isBattleSlot ? frame->BattleCardRatingBG : frame->CardRatingBG);
  if (const std::string path = PicturePath(Info, isBattleSlot); !path.empty()) image->sprite = path;
  Show(CardType, ClassIcon(*card));
  const int stars = static_cast<int>(Starts.size()), grade = Info.m_iCardGrade;
  for (int i = 0; i < stars; ++i) Starts[i]->SetObjectActive(i < grade && grade < stars);
  AllStar->SetActive(grade >= stars);
  SetObjectActive(isActive);
}

void Card::RefreshBuff(Ref<Slot> slot) {
  auto icon = BuffIconList.begin();
  for (const auto& [_, support] : slot->SupportCard) {
    if (icon == BuffIconList.end()) break;
    const auto grade =
        support.m_eCardType == E_CARDTYPE::Support ? SUPPORTGRADEDATA_TABLE::FindById(support.GradeDataID()) : nullptr;
    Show(*icon++, grade ? "Picture/" + IconAtlas + "/" + grade->PrefablPath : "");
  }
  for (; icon != BuffIconList.end(); ++icon) (*icon)->SetObjectActive(false);
}

void Card::SetEnableCombineEffect(bool Enable) {
  if (!CardRating) return;
  CardRating->color = Enable ? CombineTint : White;
  if (ShinyComponent) ShinyComponent->SetActive(Enable);
}

void CardClassTooltip::SetToolTip(int CardClassType, Vector3 position, SpriteAlignment pivot) {
  if (const auto card_class = CARDCLASSDATA_TABLE::FindById(CardClassType)) {
    ClassName->text = Text(card_class->ClassName);
    ClassDesc->text = Text(card_class->Tooltip);
  }
  tooltipPivot = pivot;
  SetObjectActive(true);
  SetPos(position);
}
