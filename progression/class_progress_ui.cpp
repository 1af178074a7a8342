#include "progression/class_progress_ui.h"

#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "engine/motion.h"
#include "lobby/lobby_bgm_sound.h"
#include "lobby/panel_holder.h"
#include "progression/class_progress_page.h"
#include "tables/progress_tables.h"
#include "ui/scrolling.h"
#include "ui/ui_manager.h"

COMPONENT(ClassProgressUI, PageUI) {
  FIELDS(scrollrect, ObjList, btn, UpBtn, DownBtn, UserTrophy)
  CALLS(DragPage, OnClickBtn, OnClickLobby)
}

static constexpr int LoadedNeighbours = 2;  // number of pages that are created on each side of the visible one

void ClassProgressUI::OnCreated() {
  User().AmountsChanged.Add({this, [this] {
    if (shown()) UpdateTrophies();
  }});
}

void ClassProgressUI::OnShown() {
  PageUI::OnShown();
  onLoad = false;
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder) lobby->SetVisibleClassLevelUPMark(false);
}

// ---- the pages, one for each player class ----

static const char* TemplateOf(int player_class) {
  if (player_class <= 12) return "ClassProgressPage";
  return player_class <= 21 ? "ClassProgressSeasonPage" : "ClassProgressSeasonPage_END";
}

void ClassProgressUI::LoadClassPage(int player_class) {
  const auto index = static_cast<size_t>(player_class - 1);
  PageList.resize(ObjList.size());
  Ref<ClassProgressPage>& page = PageList[index];
  if (!page) {
    page = PrefabConstData::Make(TemplateOf(player_class), *ObjList[index])->Get<ClassProgressPage>();
    page->SetPage(player_class, TBL::CLASSDATA_TABLE::FindById(player_class)->Trophy);
  }
  page->LoadPage();
}

void ClassProgressUI::LoadPagesAround(int player_class) {
  const int first = std::max(1, player_class - LoadedNeighbours);
  const int last = std::min(static_cast<int>(ObjList.size()), player_class + LoadedNeighbours);
  for (int nearby = first; nearby <= last; ++nearby) LoadClassPage(nearby);
}

void ClassProgressUI::Refresh() {
  for (const auto& page : PageList)
    if (page) page->Refresh();
}

void ClassProgressUI::DragPage() {
  if (!onLoad) return;
  const float scroll_position = scrollrect->position().y;
  const int index = static_cast<int>(scroll_position * static_cast<float>(ObjList.size()));
  const bool has_moved = std::exchange(PrevIndex, index) != index;
  if (has_moved) LoadPagesAround(index + 1);
  constexpr float MaxDistanceWithoutButton = 0.05f;
  DownBtn->SetObjectActive(scroll_position > BtnValue + MaxDistanceWithoutButton);
  UpBtn->SetObjectActive(scroll_position < BtnValue - MaxDistanceWithoutButton);
}

// ---- the mark (`btn`) at the player's number of trophies ----

void ClassProgressUI::InitializeUI() {
  UpBtn->SetObjectActive(false);
  DownBtn->SetObjectActive(false);
  ShowPlayerProgress();
  scrollrect->SetVerticalPosition(0);
  StartRoutine(ScrollToMarkAfterDelay());
}

void ClassProgressUI::UpdateTrophies() {
  ShowPlayerProgress();
  FirstPage();
}

void ClassProgressUI::ShowPlayerProgress() {
  const int current_class = std::clamp(User().m_iClass, 1, static_cast<int>(ObjList.size()));
  LoadPagesAround(current_class);
  Refresh();
  PlaceMark(*PageList[current_class - 1]);
  UserTrophy->text = engine::ToText(User().m_iTrophy);
}

void ClassProgressUI::PlaceMark(const ClassProgressPage& page) {
  const size_t bar = page.BarIndexAt(User().m_iTrophy);
  SceneObject& image = page.progressImage[bar]->object();
  firstTransform = &image;
  btn->SetParent(image);
  btn->position = Vector3{0, engine::AreaOf(image).height * page.FillOfBar(bar, User().m_iTrophy), 0};
  // Moves the mark from the bar to the end of the whole list, so that it is drawn in front of all pages. Otherwise, the
  // next page's first number could cover the player's number of trophies.
  SceneObject& list = scrollrect->content->object();
  engine::Arrange(list);  // when the page opens for the first time, the classes are not at their places yet
  btn->SetParent(list, /*keep_world=*/true);
}

Routine ClassProgressUI::ScrollToMarkAfterDelay() {
  co_await Seconds{0.5f};
  FirstPage();
  ScrollToMark(0.2f);
}

void ClassProgressUI::FirstPage() {
  BtnValue = CenteredScrollPosition(*scrollrect, *firstTransform);
  CoroutineEx::StartWaitThenCallback(*this, 0.5f, {this, [this] { onLoad = true; }});
}

void ClassProgressUI::OnClickBtn() { ScrollToMark(0.5f); }

void ClassProgressUI::ScrollToMark(float seconds) {
  scrollrect->StopMoving();
  Motion::To(*scrollrect, [](const ScrollView& view) { return view.position().y; }, &ScrollView::SetVerticalPosition,
      BtnValue, seconds);
}

// ---- rewards, and closing ----

Vector3 ClassProgressUI::GetRewardEffectPos(int reward_id) const {
  // For example, 1203 is the third reward of class 12 (see TBL::ClassRewardKey).
  const auto page_index = static_cast<size_t>(reward_id / 100 - 1);
  const auto reward_index = static_cast<size_t>(reward_id % 100 - 1);
  const auto page = page_index < PageList.size() ? PageList[page_index] : nullptr;
  return page && reward_index < page->list.size() ? engine::WorldPosition(page->list[reward_index]->object())
                                                  : Vector3();
}

void ClassProgressUI::OnClickClose(Action<> callback) {
  const Action<> while_covered{this, [this] {
    LobbyBGMSound::EnsurePlaying();
    scrollrect->SetVerticalPosition(0);
  }};
  LeaveForLobby(Transition::BehindPicture, while_covered, callback);
}
