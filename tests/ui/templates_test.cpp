// Opens the popups, panels and widgets of the ui/ folder. Checks that their texts fit into their labels, and that
// opening them again adds no objects.
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "tables/text_tables.h"
#include "tests/ui/user_interface_fixture.h"
#include "ui/common_popup.h"
#include "ui/server_notice_msg.h"
#include "ui/service_terms_popup.h"
#include "ui/system_popup.h"
#include "ui/ticker.h"

using tests::RunFrames;

namespace {

struct UITemplatesTest : tests::UserInterfaceTest {
  static int CountObjects(const SceneObject& object) {
    int count = 1;
    for (const SceneObject* child : object.children()) count += CountObjects(*child);
    return count;
  }
  // Checks that each label with line wrapping is large enough for its text, and lies on the screen.
  static void ExpectTextsToFit(const SceneObject& object) {
    object.EachInChildren<Label>([](Label& label) {
      if (!label.object().Shown() || !label.wrap) return;
      const Vector2 text = label.TextSize(),
                    room{label.object().rectangle()->rect().width, label.object().rectangle()->rect().height};
      EXPECT_LE(text.x, room.x + 1) << *label.text;
      EXPECT_LE(text.y, room.y + 1) << *label.text;
      for (const Vector3& corner : label.object().rectangle()->Corners()) {
        const Vector2 point = label.object().GetInParent<Canvas>()->ToScreen(corner);
        EXPECT_TRUE(point.x >= -1 && point.y >= -1 && point.x <= engine::Device::screen.x + 1 &&
                    point.y <= engine::Device::screen.y + 1)
            << *label.text << " leaves the screen";
      }
    });
  }
};

struct Case {
  const char* name;
  void (*open)();
  void (*close)();
};

void Close() { Popups().CloseLastPopup(); }
Ref<SceneObject> created;
void Make(const char* name) {
  created = ResourceManager::Instance().InstantiatePrefab(PrefabConstData::Find(name), nullptr);
  created->SetParent(UI().NowUICanvas->object());
}
void Destroy() { created->Destroy(); }

void ShowPopupWithTwoButtons() {
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_Invite_Title"), TBL::Text("Popup_BagSlot_Info_FullSlot"),
      TBL::Text("Button_MoveInvite"), TBL::Text("Button_Close"), nullptr, nullptr);
}
void ShowPopupWithOneButton() {
  CommonPopup::ShowCommonPopup("", TBL::Text("Popup_SkipTutorial_Info"), "", nullptr, POPUP_TYPE::Common);
}
void ShowTickers() {
  for (int i = 0; i < 5; ++i) Popups().ShowTicker(TBL::Text("Popup_Rename_Alert_FilteringWord"));
}
void HideTickers() {
  for (const auto& ticker : Popups().TickerList) ticker->Disable();
}
void ShowTooltip() {
  TooltipManager::Instance().GetTextTooltip()->SetToolTip("Tip_02", {500, 900, 0}, SpriteAlignment::Center);
}
void ShowTouchEffect() {
  Make("TouchEffect");
  RunFrames(1);
  engine::Input::Press({300, 300});
}
void HideTouchEffect() {
  engine::Input::Release({300, 300});
  Destroy();
}

const Case cases[] = {
    {"popup with two buttons", ShowPopupWithTwoButtons, Close},
    {"popup with one button", ShowPopupWithOneButton, Close},
    {"popup without buttons", [] { CommonPopup::ShowCommonPopup("title", "message"); }, Close},
    {"system popup", [] { SystemPopup::ShowPopup(TBL::Text("Popup_FailToContine_Info_2")); }, Close},
    {"tickers", ShowTickers, HideTickers},
    {"terms", [] { ServiceTermsPopup::ShowServiceTermsPopup(nullptr); }, [] { Popups().RemovePopupAll(); }},
    {"text tooltip", ShowTooltip, [] { TooltipManager::Instance().CheckTooltip = true; }},
    {"loading", [] { UI().LoadingUI->SetActive(true); }, [] { UI().LoadingUI->SetActive(false); }},
    {"waiting", [] { UI().IsWaiting(true); }, [] { UI().IsWaiting(false); }},
    {"notice", [] { UI().SetServerMSG("notice", 8, 3); }, [] { UI().serverNoticeMSG->SetObjectActive(false); }},
    {"item icon", [] { Make("ItemIcon"); }, Destroy},
    {"badge", [] { Make("RedDot"); }, Destroy},
    {"badge of a reward", [] { Make("RewardDot"); }, Destroy},
    {"stat", [] { Make("StatInfo"); }, Destroy},
    {"language", [] { Make("LanguageMenu"); }, Destroy},
    {"touch effect", ShowTouchEffect, HideTouchEffect},
};

TEST_F(UITemplatesTest, TextsFitOnEachScreenAndReopeningAddsNoObjects) {
  for (const Vector2 screen : {Vector2{1080, 2340}, Vector2{1536, 2048}}) {
    engine::Device::SetScreen(screen);
    for (const Case& tested : cases) {
      SCOPED_TRACE(std::string(tested.name) + (screen.x > 1080 ? " on a tablet" : " on a phone"));
      const auto show_and_count = [&] {
        tested.open();
        RunFrames(60, 1 / 60.f);
        ExpectTextsToFit(SceneObject::Root());
        tested.close();
        RunFrames(30, 0.02f);
        return std::tuple(CountObjects(SceneObject::Root()), engine::Routines::Count(), Popups().PopupList.size());
      };
      // The first opening may create objects that are kept for later, but the second opening must not add any.
      const auto counts_after_first_opening = show_and_count();
      EXPECT_EQ(show_and_count(), counts_after_first_opening);
    }
  }
}

}  // namespace
