#include "ui/loading_ui.h"

#include "engine/random.h"
#include "tables/text_tables.h"

COMPONENT(LoadingUI, Component) { OPTIONAL(TipText, RandomImageList) }
COMPONENT(LoadingScript, Component) { FIELDS(image, timeStep, oneStepAngle) }
COMPONENT(Loading, Component) {}

static constexpr float TipTime = 2.5f;  // seconds for which each tip is shown

void LoadingUI::OnShown() {
  SelectRandomImage();
  StartShowTip();
}

void LoadingUI::SelectRandomImage() {
  const int chosen = engine::Random::Range(0, static_cast<int>(RandomImageList.size()));
  for (int i = 0; const Ref<Picture>& image : RandomImageList) image->SetObjectActive(i++ == chosen);
}

void LoadingUI::StartShowTip() {
  if (!TipList.empty() || TBL::LOADINGTIPDATA_TABLE::RowsRef().empty()) return;
  for (const auto& tip : TBL::LOADINGTIPDATA_TABLE::RowsRef()) TipList.push_back(tip->LoadingTipID);
  ShuffleTipList();
  ShowTipProcess = StartRoutine(ShowTip());
}

void LoadingUI::ShuffleTipList() {
  const int count = static_cast<int>(TipList.size());
  for (int i = 0; i < count; ++i) {
    const int first = engine::Random::Range(0, count);
    const int second = engine::Random::Range(0, count);
    std::swap(TipList[first], TipList[second]);
  }
}

Routine LoadingUI::ShowTip() {
  for (;; ++CurShowIndex) {
    if (CurShowIndex < 0 || CurShowIndex >= static_cast<int>(TipList.size())) CurShowIndex = 0;
    const auto tip = TBL::LOADINGTIPDATA_TABLE::FindById(TipList[CurShowIndex]);
    const auto text = tip ? TBL::STRINGTABLEDATA_TABLE::FindById(tip->LoadingTipText) : nullptr;
    if (text && TipText) TipText->text = text->Description;
    co_await Seconds{TipTime};
  }
}

void LoadingUI::OnHidden() {
  CurShowIndex = 0;
  TipList.clear();
  if (ShowTipProcess) ShowTipProcess->Stop();
  if (TipText) TipText->text = "";
}

void LoadingScript::OnFrame() {
  if (engine::Clock::now - startTime < timeStep) return;
  image->rotation = *image->rotation + Vector3{0, 0, oneStepAngle};
  startTime = engine::Clock::now;
}
