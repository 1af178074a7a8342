#include "shop/card_pack_info_popup.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "engine/format.h"
#include "tables/card_pack_tables.h"
#include "tables/item_tables.h"
#include "tables/progress_tables.h"
#include "ui/window_opener.h"

COMPONENT(CardProbability, Component) { FIELDS(cardName, Probability) }
COMPONENT(CardPackProbability, Component) {}
COMPONENT(CardPackInfoPopup, UIPopupBase) {
  FIELDS(Title, CardPackClassName, CardC, CardR, CardSR, CardSSR, CardC_Count, CardR_Count, CardSR_Count, CardSSR_Count,
      CardC_Probability, CardR_Probability, CardSR_Probability, CardSSR_Probability, Row, scrollView)
  CALLS(OnClickClose)
}

Ref<CardPackInfoPopup> CardPackInfoPopup::ShowCardPackInfoPopup(int id, int class_number) {
  return OpenWindow<CardPackInfoPopup>("CardPackInfoPopup", id, class_number);
}
Ref<CardPackInfoPopup> CardPackInfoPopup::GetPopup() { return GetWindow<CardPackInfoPopup>("CardPackInfoPopup"); }

static std::string PercentText(float percentage) { return engine::Format("{0:G29}%", percentage); }  // such as "2.5%"

void CardPackInfoPopup::SetPopup(int id, int class_number) {
  const auto pack = TBL::CARDPACKDATA_TABLE::FindById(id);
  const auto item = TBL::ITEMDATA_TABLE::FindById(id - class_number);  // `id` is the sum of the item's id and the class
  CardPackClassName->text = TBL::ClassName(class_number);
  Title->text = TBL::Text(item->Name);

  const auto show_rating = [](Ref<SceneObject> group, Ref<Label> count_label, int card_count,
                               Ref<Label> probability_label, float percentage) {
    group->SetActive(card_count > 0);
    count_label->text = engine::Format("X{0}", card_count);
    probability_label->object().parent()->SetActive(percentage != 0);
    probability_label->text = PercentText(percentage);
  };
  show_rating(CardC, CardC_Count, pack->GuaranteeCardC, CardC_Probability, pack->CardCPer);
  show_rating(CardR, CardR_Count, pack->GuaranteeCardR, CardR_Probability, pack->CardRPer);
  show_rating(CardSR, CardSR_Count, pack->GuaranteeCardSR, CardSR_Probability, pack->CardSRPer);
  show_rating(CardSSR, CardSSR_Count, pack->GuaranteeCardSSR, CardSSR_Probability, pack->CardSSRPer);

  const auto detail = TBL::CARDPACKPERDETAILDATA_TABLE::FindById(id);
  const size_t card_count = detail ? detail->CardID.size() : 0;
  while (CardList.size() < card_count)
    CardList.push_back(engine::Instantiate(Row->object(), scrollView->content->object()).Get<CardProbability>());
  for (size_t i = 0; i < CardList.size(); ++i) {
    CardList[i]->SetObjectActive(i < card_count);
    if (i >= card_count) continue;
    const auto card = User().GetCardDataInfo(detail->CardID[i]);
    CardList[i]->cardName->text = card ? card->CardName : "";
    CardList[i]->Probability->text = PercentText(detail->SSRDetailPer[i]);
  }
  scrollView->SetVerticalPosition(1);
}
