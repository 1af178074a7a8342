#include "shop/card_pack_tooltip.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "tables/card_pack_tables.h"

COMPONENT(CardPackTooltip, Tooltip) {
  FIELDS(grid, Card_r, Card_sr, Card_ssr, Gold, TotalCard, Card_r_Text, Card_sr_Text, Card_ssr_Text, Gold_Text,
      TotalCard_Text, EmptyCard, bar)
}

void CardPackTooltip::SetToolTip(int item_id, Vector3 pos, SpriteAlignment pivot) {
  tooltipPivot = pivot;
  const auto row = TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(item_id, User().m_iClass));
  const TBL::CARDPACKDATA pack = row ? *row : TBL::CARDPACKDATA();
  const auto show_cell = [](Ref<SceneObject> cell, Ref<Label> text, int count, const char* format) {
    cell->SetActive(count != 0);
    text->text = engine::Format(format, count);
  };
  show_cell(Gold, Gold_Text, pack.GoldAmount, "{0}");
  show_cell(TotalCard, TotalCard_Text, pack.MaxCardAmount, "X{0}");
  show_cell(Card_ssr, Card_ssr_Text, pack.GuaranteeCardSSR, "X{0}");
  show_cell(Card_r, Card_r_Text, pack.GuaranteeCardR, "X{0}");
  show_cell(Card_sr, Card_sr_Text, pack.GuaranteeCardSR, "X{0}");
  const int rating_count = (pack.GuaranteeCardSSR != 0) + (pack.GuaranteeCardR != 0) + (pack.GuaranteeCardSR != 0);
  const bool has_three_ratings = rating_count == 3;
  const bool shows_gold_and_total = pack.GoldAmount != 0 && pack.MaxCardAmount != 0;
  grid->columns = has_three_ratings ? 3 : 2;
  EmptyCard->SetActive(has_three_ratings);  // an empty cell beside gold and cards, so that the ratings get a new row
  bar->SetObjectActive(has_three_ratings || (rating_count > 0 && shows_gold_and_total));
  SetObjectActive(true);
  engine::Arrange(object());  // TooltipManager must know the new size to keep the tooltip on the screen
  SetPos(pos);
}
