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

static constexpr int Around = 2;  // classes on each side of the one in view

void ClassProgressUI::OnCreated() {
  User().AmountsChanged.Add({this, [this] {
    if (shown()) FollowTrophies();
  }});
}

void ClassProgressUI::OnShown() {
  PageUI::OnShown();
  onLoad = false;
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder) lobby->SetVisibleClassLevelUPMark(false);
}

// ---- the classes ----

static const char* TemplateOf(int player_class) {
  return player_class <= 12   ? "ClassProgressPage"
         : player_class <= 21 ? "ClassProgressSeasonPage"
                              : "ClassProgressSeasonPage_END";
}

Ref<ClassProgressPage> ClassProgressUI::BringIn(int player_class) {
  const auto place = static_cast<size_t>(player_class - 1);
  PageList.resize(ObjList.size());
  Ref<ClassProgressPage>& page = PageList[place];
  if (!page) {
    page = PrefabConstData::Make(TemplateOf(player_class), *ObjList[place])->Get<ClassProgressPage>();
    page->SetPage(player_class, TBL::CLASSDATA_TABLE::FindById(player_class)->Trophy);
  }
  page->LoadPage();
  return page;
}

void ClassProgressUI::Refresh() {
  for (const auto& page : PageList)
    if (page) page->Refresh();
}

void ClassProgressUI::DragPage() {
  if (!onLoad) return;
  const float place = scrollrect->position().y;
  const int classes = static_cast<int>(ObjList.size()), index = static_cast<int>(place * static_cast<float>(classes));
  if (std::exchange(PrevIndex, index) != index)
    for (int i = std::max(0, index - Around); i < std::min(index + Around + 1, classes); ++i) BringIn(i + 1);
  constexpr float InSight = 0.05f;
  DownBtn->SetObjectActive(place > BtnValue + InSight);
  UpBtn->SetObjectActive(place < BtnValue - InSight);
}

// ---- the player's place ----

void ClassProgressUI::InitializeUI() {
  UpBtn->SetObjectActive(false);
  DownBtn->SetObjectActive(false);
  ShowPlayer();
  scrollrect->SetVertical(0);
  StartRoutine(FindPlayer());
}

void ClassProgressUI::FollowTrophies() {
  ShowPlayer();
  FirstPage();
}

void ClassProgressUI::ShowPlayer() {
  const int last = static_cast<int>(ObjList.size()), now = std::clamp(User().m_iClass, 1, last);
  for (int at = std::max(1, now - Around); at <= std::min(last, now + Around); ++at) BringIn(at);
  Refresh();
  PlaceMark(*PageList[now - 1]);
  UserTrophy->text = engine::ToText(User().m_iTrophy);
}

void ClassProgressUI::PlaceMark(const ClassProgressPage& page) {
  const size_t stretch = page.StretchOf(User().m_iTrophy);
  SceneObject& image = page.progressImage[stretch]->object();
  firstTransform = &image;
  btn->SetParent(image);
  btn->position = Vector3{0, engine::AreaOf(image).height * page.Filled(stretch, User().m_iTrophy), 0};
  btn->SetParent(*image.parent(), true);  // drawn above all progress bars
}

Routine ClassProgressUI::FindPlayer() {
  co_await Seconds{0.5f};
  FirstPage();
  Glide(0.2f);
}

void ClassProgressUI::FirstPage() {
  BtnValue = Centered(*scrollrect, *firstTransform);
  CoroutineEx::StartWaitThenCallback(*this, 0.5f, {this, [this] { onLoad = true; }});
}

void ClassProgressUI::OnClickBtn() { Glide(0.5f); }

void ClassProgressUI::Glide(float seconds) {
  scrollrect->StopMoving();
  Motion::To(*scrollrect, [](const ScrollView& view) { return view.position().y; }, &ScrollView::SetVertical, BtnValue,
      seconds);
}

// ---- rewards, and closing ----

Vector3 ClassProgressUI::GetRewardEffectPos(int selectPosIndex) const {
  const auto place = static_cast<size_t>(selectPosIndex / 100 - 1),
             card = static_cast<size_t>(selectPosIndex % 100 - 1);
  const auto page = place < PageList.size() ? PageList[place] : nullptr;
  return page && card < page->list.size() ? engine::WorldPosition(page->list[card]->object()) : Vector3();
}

void ClassProgressUI::OnClickClose(Action<> CallBack) {
  const Action<> behind{this, [this] {
    LobbyBGMSound::Resume();
    scrollrect->SetVertical(0);
  }};
  LeaveForLobby(Change::BehindPicture, behind, CallBack);
}
