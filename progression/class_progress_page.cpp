#include "progression/class_progress_page.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "progression/season_packets.h"
#include "protocol/quest_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"

COMPONENT(ClassProgressCard, Component) {
  FIELDS(CardBG, CardImage, CardCount, ReceiveObj, ReceiveComplete, Lock)
  CALLS(OnClick)
}
COMPONENT(ClassProgressPage, Component) {
  FIELDS(Objlist, progressImage, progressHighTrophyImage, ProgessTextList, ProgessStart)
  OPTIONAL(SubProgressImage, SubProgressHighTrophyImage)
  OPTIONAL(ClassIcon, ClassText, ClassNameBack, ClassName_1, ClassName_2)
}

// The highest class has two progress bars after its last reward. They end at these numbers of trophies.
static constexpr int SecondLastBarEnd = 8400, LastBarEnd = 10000;

// ---- rewards ----

void ClassProgressCard::SetCard(int id, int item_id, int item_count, int trophy) {
  ID = id;
  Trophy = trophy;
  CardCount->text = engine::Format("X{0}", item_count);
  const auto card = TBL::CARDDATA_TABLE::FindById(item_id);
  CardBG->SetObjectActive(bool(card));
  if (card) {
    if (const auto frame = TBL::RatingFrame(card->CardRating)) CardBG->sprite = frame->CardRatingBG;
    CardImage->sprite = TBL::CardPicture(item_id, TBL::CardPictureKind::Deck);
  } else if (const auto images = TBL::ITEMIMAGEDATA_TABLE::FindById(item_id)) {
    CardImage->sprite = images->ImagePath;
  }
}

void ClassProgressCard::Refresh() {
  const bool taken = User().IsClassProgressReceivedReward(ID), reached = User().m_iTrophy >= Trophy;
  ReceiveComplete->SetActive(taken);
  ReceiveObj->SetActive(!taken && reached);
  Lock->SetActive(!taken && !reached);
}

void ClassProgressCard::OnClick() {
  if (ReceiveObj->active()) NetworkVeltrane::SendCollrectRewardGet(ID);
}

// ---- classes ----

void ClassProgressPage::LoadPage() {
  if (!ProgessValue.empty()) return;
  ShowClass();
  const int reward_count = TBL::ClassRewardCount(classNum);
  for (int number = 1; number <= reward_count; ++number) {
    const auto row = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(TBL::ClassRewardKey(classNum, number));
    ProgessValue.push_back(row->Trophy);
    DisplayCard(number - 1, row->RewardID, row->RewardAmount, row->Trophy);
  }
  if (const auto next = TBL::CLASSDATA_TABLE::FindById(classNum + 1))
    ProgessValue.push_back(next->Trophy);
  else
    ProgessValue.insert(ProgessValue.end(), {SecondLastBarEnd, LastBarEnd});
  for (size_t i = 0; i < ProgessTextList.size(); ++i) ProgessTextList[i]->text = engine::ToText(ProgessValue[i]);
  Refresh();
}

void ClassProgressPage::ShowClass() {
  const auto row = TBL::CLASSDATA_TABLE::FindById(classNum);
  const auto set_text = [](const Ref<Label>& label, const std::string& key) {
    if (const auto text = label ? TBL::STRINGTABLEDATA_TABLE::FindById(key) : nullptr) label->text = text->Description;
  };
  set_text(ClassNameBack, row->ClassBackString);
  set_text(ClassName_1, row->ClassString);
  set_text(ClassName_2, row->ClassTextString);
  ProgessStart->text = engine::ToText(row->Trophy);
  if (ClassIcon) ClassIcon->sprite = row->ImagePath;
  if (ClassText) ClassText->text = engine::ToText(classNum);
}

void ClassProgressPage::DisplayCard(int index, int item_id, int amount, int trophy) {
  const auto card_object = PrefabConstData::Make("ClassProgressCard", *Objlist[index]);
  const Ref<ClassProgressCard> card = list.emplace_back(card_object->Get<ClassProgressCard>());
  card->SetCard(TBL::ClassRewardKey(classNum, index + 1), item_id, amount, trophy);
  card->Refresh();
}

// ---- progress bars ----

static void SetFill(const Ref<Picture>& image, float fill) {
  if (image) image->fill = fill;
}

void ClassProgressPage::Refresh() {
  // The bars of passed classes are full, and those of later classes are empty.
  if (classNum < User().m_iClass) {
    FullProgress();
  } else {
    const bool is_current_class = classNum == User().m_iClass;
    for (size_t i = 0; i < progressImage.size(); ++i) {
      const float fill = is_current_class ? FillOfBar(i, User().m_iTrophy) : 0;
      SetFill(progressImage[i], fill);
      const bool is_full = fill >= 1;
      if (i < progressHighTrophyImage.size()) SetFill(progressHighTrophyImage[i], is_full ? 1 : 0);
    }
    for (const auto& image : {SubProgressImage, SubProgressHighTrophyImage}) SetFill(image, is_current_class ? 1 : 0);
  }
  for (const auto& card : list) card->Refresh();
}

void ClassProgressPage::FullProgress() {
  for (const auto* images : {&progressImage, &progressHighTrophyImage})
    for (const auto& image : *images) SetFill(image, 1);
  for (const auto& image : {SubProgressImage, SubProgressHighTrophyImage}) SetFill(image, 1);
}

size_t ClassProgressPage::BarIndexAt(int trophies) const {
  const auto bar_end = std::ranges::find_if(ProgessValue, [&](int value) { return value >= trophies; });
  return static_cast<size_t>(std::min(bar_end - ProgessValue.begin(), std::ssize(ProgessValue) - 1));
}

float ClassProgressPage::FillOfBar(size_t bar, int trophies) const {
  const int start = bar == 0 ? StartTrophy : ProgessValue[bar - 1];
  const int end = ProgessValue[bar];
  if (end == LastBarEnd) return trophies > SecondLastBarEnd ? 1 : 0;  // the last bar fills at once, not gradually
  return trophies >= end ? 1 : FilledFraction(ClampedDifference(trophies, start), end - start);
}
