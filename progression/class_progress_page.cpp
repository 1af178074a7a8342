#include "progression/class_progress_page.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/amount.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "progression/season_packets.h"
#include "protocol/quest_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/share.h"

COMPONENT(ClassProgressCard, Component) {
  FIELDS(CardBG, CardImage, CardCount, ReceiveObj, ReceiveComplete, Lock)
  CALLS(OnClick)
}
COMPONENT(ClassProgressPage, Component) {
  FIELDS(Objlist, progressImage, progressHighTrophyImage, ProgessTextList, ProgessStart)
  OPTIONAL(SubProgressImage, SubProgressHighTrophyImage)
  OPTIONAL(ClassIcon, ClassText, ClassNameBack, ClassName_1, ClassName_2)
}

// Trophies at the ends of the two bars that follow the last reward of the last class.
static constexpr int LastMark = 8400, Summit = 10000;

// ---- a reward ----

void ClassProgressCard::SetCard(int id, int ItemID, int ItemCount, int trophy) {
  ID = id;
  Trophy = trophy;
  CardCount->text = engine::Format("X{0}", ItemCount);
  const auto card = TBL::CARDDATA_TABLE::FindById(ItemID);
  CardBG->SetObjectActive(bool(card));
  if (card) {
    if (const auto frame = TBL::RatingFrame(card->CardRating)) CardBG->sprite = frame->CardRatingBG;
    CardImage->sprite = TBL::CardPicture(ItemID, TBL::CardLook::Deck);
  } else if (const auto images = TBL::ITEMIMAGEDATA_TABLE::FindById(ItemID)) {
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
  if (ReceiveObj->active() && Network().PassGate<NetworkVeltrane::C2S_User_CollectReward_Get>())
    NetworkVeltrane::SendCollrectRewardGet(ID);
}

// ---- a class ----

void ClassProgressPage::LoadPage() {
  if (!ProgessValue.empty()) return;
  ShowNames();
  const int rewards = TBL::ClassRewardCount(classNum);
  for (int number = 1; number <= rewards; ++number) {
    const auto row = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(TBL::ClassRewardKey(classNum, number));
    ProgessValue.push_back(row->Trophy);
    DisplayCard(number - 1, row->RewardID, row->RewardAmount, row->Trophy);
  }
  if (const auto next = TBL::CLASSDATA_TABLE::FindById(classNum + 1))
    ProgessValue.push_back(next->Trophy);
  else
    ProgessValue.insert(ProgessValue.end(), {LastMark, Summit});
  for (size_t i = 0; i < ProgessTextList.size(); ++i) ProgessTextList[i]->text = engine::ToText(ProgessValue[i]);
  Refresh();
}

void ClassProgressPage::ShowNames() {
  const auto row = TBL::CLASSDATA_TABLE::FindById(classNum);
  const auto show = [](const Ref<Label>& label, const std::string& key) {
    if (const auto text = label ? TBL::STRINGTABLEDATA_TABLE::FindById(key) : nullptr) label->text = text->Description;
  };
  show(ClassNameBack, row->ClassBackString);
  show(ClassName_1, row->ClassString);
  show(ClassName_2, row->ClassTextString);
  ProgessStart->text = engine::ToText(row->Trophy);
  if (ClassIcon) ClassIcon->sprite = row->ImagePath;
  if (ClassText) ClassText->text = engine::ToText(classNum);
}

void ClassProgressPage::DisplayCard(int index, int ItemID, int amount, int trophy) {
  const auto made = PrefabConstData::Make("ClassProgressCard", *Objlist[index]);
  const Ref<ClassProgressCard> card = list.emplace_back(made->Get<ClassProgressCard>());
  card->SetCard(TBL::ClassRewardKey(classNum, index + 1), ItemID, amount, trophy);
  card->Refresh();
}

// ---- how far the player is ----

static void Fill(const Ref<Picture>& image, float part) {
  if (image) image->fill = part;
}

void ClassProgressPage::Refresh() {
  if (classNum < User().m_iClass) {
    FullProgress();
  } else {
    const bool here = classNum == User().m_iClass;
    for (size_t i = 0; i < progressImage.size(); ++i) {
      const float filled = here ? Filled(i, User().m_iTrophy) : 0;
      Fill(progressImage[i], filled);
      if (i < progressHighTrophyImage.size()) Fill(progressHighTrophyImage[i], filled < 1 ? 0 : 1);
    }
    for (const auto& image : {SubProgressImage, SubProgressHighTrophyImage}) Fill(image, here);
  }
  for (const auto& card : list) card->Refresh();
}

void ClassProgressPage::FullProgress() {
  for (const auto* images : {&progressImage, &progressHighTrophyImage})
    for (const auto& image : *images) Fill(image, 1);
  for (const auto& image : {SubProgressImage, SubProgressHighTrophyImage}) Fill(image, 1);
}

size_t ClassProgressPage::StretchOf(int trophies) const {
  const auto end = std::ranges::find_if(ProgessValue, [&](int value) { return value >= trophies; });
  return static_cast<size_t>(std::min(end - ProgessValue.begin(), std::ssize(ProgessValue) - 1));
}

float ClassProgressPage::Filled(size_t stretch, int trophies) const {
  const int from = stretch == 0 ? StartTrophy : ProgessValue[stretch - 1], to = ProgessValue[stretch];
  if (trophies >= to || (to == Summit && trophies > LastMark)) return 1;
  return Share(ClampedDifference(trophies, from), to - from);
}
