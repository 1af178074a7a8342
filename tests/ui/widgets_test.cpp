#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "core/tween.h"
#include "engine/text_input.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"
#include "tests/ui/user_interface_fixture.h"
#include "ui/alpha_effects.h"
#include "ui/item_icon.h"
#include "ui/loading_ui.h"
#include "ui/localized_text.h"
#include "ui/red_dot.h"
#include "ui/stat_info.h"
#include "ui/swipe.h"
#include "ui/text_fields.h"
#include "ui/ui_tween_complete_check.h"

using tests::RunFrames;
using enum SpriteAlignment;

namespace {

struct WidgetsTest : tests::UserInterfaceTest {
  template <class T>
  T& Make(const std::string& name) {
    const Ref<SceneObject> created =
        ResourceManager::Instance().InstantiatePrefab(PrefabConstData::Find(name), nullptr);
    created->SetParent(*page);
    created->position = Vector3();
    RunFrames(1, 0.02f);
    return *created->Get<T>();
  }
  static void SetItem(ItemIcon& icon, int item, int count) {
    icon.SetIcon(item, count, TopLeft, BottomLeft, /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
  }
  static int ItemOf(UserItemType type) {
    for (const auto& item : TBL::ITEMDATA_TABLE::RowsRef())
      if (item->ItemType == type) return item->ItemID;
    throw std::runtime_error("no such item");
  }
};

TEST_F(WidgetsTest, AnItemIconDependsOnTheItemAndItsAmount) {
  auto& icon = Make<ItemIcon>("ItemIcon");
  const std::tuple<UserItemType, int, const char*> cases[] = {
      {UserItemType::Gold, 999, "coin_handful"},
      {UserItemType::Gold, 1000, "coin_pocket"},
      {UserItemType::Gold, 2999, "coin_pocket"},
      {UserItemType::Gold, 3000, "coin_box"},
      {UserItemType::Cash, 399, "crystal_handful"},
      {UserItemType::ChargedCash, 400, "crystal_pocket"},
      {UserItemType::ChargedCash, 999, "crystal_pocket"},
      {UserItemType::Cash, 1000, "crystal_Box"},
  };
  for (const auto& [type, count, picture] : cases) {
    SetItem(icon, ItemOf(type), count);
    EXPECT_EQ(*icon.Image->sprite, std::string("ImageResource/Item/icon_") + picture);
    EXPECT_TRUE(engine::FindAsset(*icon.Image->sprite, engine::AssetKind::Sprite));
  }
  for (const int count : {0, 1, 2}) {
    SetItem(icon, ItemOf(UserItemType::Gold), count);
    EXPECT_EQ(icon.CountText->object().active(), count != 1) << count;
  }
  icon.SetRecordCardIcon(ItemOf(UserItemType::Card), 3, TopLeft, BottomLeft, /*shows_placeholder=*/false);
  EXPECT_EQ(*icon.LevelText->text, "Lv3");
  const std::string card = icon.Image->sprite;
  icon.SetRecordCardIcon(ItemOf(UserItemType::Gold), 5, TopLeft, BottomLeft, /*shows_placeholder=*/false);
  EXPECT_EQ(*icon.Image->sprite, card) << "items that are not cards are ignored";
  SetItem(icon, -5, 1);
  EXPECT_EQ(*icon.Image->sprite, card) << "unknown items are ignored";
}

TEST_F(WidgetsTest, AReusedIconRestoresItsBackground) {
  auto& icon = Make<ItemIcon>("ItemIcon");
  const std::string back = icon.BackImage->sprite;
  SetItem(icon, ItemOf(UserItemType::Card), 1);
  EXPECT_NE(*icon.BackImage->sprite, back);
  const int pass = ItemOf(UserItemType::SeasonPassTicket);
  SetItem(icon, pass, 1);
  EXPECT_EQ(*icon.BackImage->sprite, back);
  EXPECT_EQ(*icon.Image->sprite, TBL::ITEMDATA_TABLE::FindById(pass)->ImagePath);
}

TEST_F(WidgetsTest, ATooltipStaysOnTheScreenAndLetsPressesThrough) {
  auto& icon = Make<ItemIcon>("ItemIcon");
  icon.string_ID = "Tip_02";
  icon.object().position = Vector3{480, 0, 0};  // so far right that the tooltip must move to fit on the screen
  RunFrames(1, 0.02f);
  const TooltipManager& tooltips = TooltipManager::Instance();
  Touch(icon.object());
  ASSERT_TRUE(tooltips.IsShown());
  RunFrames(1, 0.02f);
  EXPECT_NEAR(tooltips.activeTooltip->area().Corners()[2].x, 1080, 0.1f);
  tooltips.activeTooltip->area().SetSize({1280, 200});  // wider than the screen; the left edge must stay visible
  for (const int frame : {1, 2}) {
    RunFrames(1, 0.02f);
    EXPECT_NEAR(tooltips.activeTooltip->area().Corners()[0].x, 0, 0.1f)
        << "in frame " << frame << "; the tooltip must not move back after the first frame";
  }

  static int pressed;
  pressed = 0;
  auto& below = page->AddChild("below");
  below.Add<Rectangle>();
  below.Add<Picture>();
  below.Add<Button>().Clicked.Add([] { ++pressed; });
  below.position = Vector3{-300, -500, 0};
  RunFrames(1, 0.02f);
  Touch(below);
  EXPECT_TRUE(tooltips.IsShown()) << "the second press of a double press must not close the tooltip";
  RunFrames(1, engine::Input::DoublePress);
  Touch(below);
  EXPECT_EQ(pressed, 2);
  EXPECT_FALSE(tooltips.IsShown());

  icon.string_ID = "unknown_key";
  Touch(icon.object());
  EXPECT_FALSE(tooltips.IsShown());
}

TEST_F(WidgetsTest, ABadgeShowsItsCountAndReward) {
  auto& badge = Make<RedDot>("RewardDot");
  // Describes the visible parts: "d3r" means the red dot, the count 3 and the reward, and "n" means NewDot.
  const auto visible_parts = [&] {
    return std::string(badge.redotImage->enabled() ? "d" : "") +
           (badge.CountText->object().active() ? *badge.CountText->text : "") +
           (badge.RewardItemIcon->object().active() ? "r" : "") + (badge.NewDot->active() ? "n" : "");
  };
  const int reward = TBL::ITEMIMAGEDATA_TABLE::RowsRef()[0]->ItemID;
  badge.UpdateRedDot(true, 3, reward);
  EXPECT_EQ(visible_parts(), "d3r");
  badge.UpdateRedDot(true, 0, 0);
  EXPECT_EQ(visible_parts(), "d3");  // with a count of 0, the previous count stays visible
  badge.UpdateNewDot();
  EXPECT_EQ(visible_parts(), "n");
  badge.UpdateRedDot(false, 5, reward);
  EXPECT_EQ(visible_parts(), "");
}

TEST_F(WidgetsTest, TipsAreShuffledEachTimeTheyAreShown) {
  constexpr float LongerThanATip = 2.6f;  // seconds
  auto& loading = *UI().LoadingUI->Get<LoadingUI>();
  std::set<std::vector<int>> orders;
  for (int i = 0; i < 3; ++i) {
    UI().LoadingUI->SetActive(true);
    orders.insert(loading.TipList);
    std::set<std::string> tips{*loading.TipText->text};
    for (size_t tip = 1; tip < loading.TipList.size(); ++tip) {
      RunFrames(1, LongerThanATip);
      tips.insert(*loading.TipText->text);
    }
    EXPECT_EQ(tips.size(), TBL::LOADINGTIPDATA_TABLE::RowsRef().size());
    EXPECT_EQ(
        std::ranges::count_if(loading.RandomImageList, [](const auto& image) { return image->object().active(); }), 1);
    UI().LoadingUI->SetActive(false);
    EXPECT_EQ(*loading.TipText->text, "");
  }
  EXPECT_GT(orders.size(), 1u);
}

TEST_F(WidgetsTest, LabelsKeepTheirTextIfTheirKeyIsUnknown) {
  const tests::Scene texts(R"({"name": "top", "active": false, "children": [
    {"name": "known", "components": {"UIText": {"text": "old", "TableID": "Button_Ok"}}},
    {"name": "unknown", "components": {"UIText": {"text": "old", "TableID": "unknown_key"}}},
    {"name": "beside", "components": {"Label": {"text": "old"}, "StringLocalization": {"TableID": "Button_Ok"}}}]})");
  texts->SetActive(true);
  const std::string ok = TBL::Text("Button_Ok");
  EXPECT_EQ(*texts.At("known").Get<Label>()->text, ok);
  EXPECT_EQ(*texts.At("unknown").Get<Label>()->text, "old");
  EXPECT_EQ(*texts.At("beside").Get<Label>()->text, ok);
}

TEST(StatValueAddInfoTest, BonusTextsHaveASignAndPercentagesAPercentSign) {
  EXPECT_EQ((StatValueAddInfo{E_APPLYSTATTYPE::AttackDamage_INT, 15}.GetStatAddValueText()), "+15");
  EXPECT_EQ((StatValueAddInfo{E_APPLYSTATTYPE::HP_PER, 5}.GetStatAddValueText()), "+5%");
  EXPECT_EQ((StatValueAddInfo{E_APPLYSTATTYPE::Armor_INT, -3}.GetStatAddValueText()), "-3");
  EXPECT_EQ((StatValueAddInfo{E_APPLYSTATTYPE::HP_PER, 0}.GetStatAddValueText()), "");
}

TEST_F(WidgetsTest, CodeFieldsAcceptOnlyDigitsAndLettersAndCapitalizeThem) {
  const tests::Scene code(R"({"name": "code", "components": {"TextInput": {}, "InputFieldControl": {"field": "."}}})");
  RunFrames(1);
  code->Get<TextInput>()->Type("a1-é가b");
  EXPECT_EQ(code->Get<TextInput>()->text(), "A1B");
}

struct DragRecorder : ISwipeDrag {
  std::string events;
  void OnBeginDrag(const engine::PointerEvent&) override { events += "b"; }
  void OnDrag(const engine::PointerEvent&) override { events += "d"; }
  void OnEndDrag(const engine::PointerEvent&) override { events += "e"; }
};

}  // namespace

COMPONENT(DragRecorder, Component) {}

namespace {

TEST_F(WidgetsTest, SidewaysDragsTurnThePageAndOthersScrollTheList) {
  const tests::Scene scene(R"({"name": "top", "components": {"Canvas": {}, "DragRecorder": {}}, "children": [
    {"name": "list", "components": {"Rectangle": {"sizeDelta": {"x": 800, "y": 800}}, "Picture": {}, "Swipe": {"content": "all"}}, "children": [
      {"name": "all", "components": {"Rectangle": {"sizeDelta": {"x": 800, "y": 3000}}}}]}]})");
  const auto drag = [&](Vector2 by) {
    scene->Get<DragRecorder>()->events.clear();
    const Vector2 from{540, 1170};
    engine::Input::Press(from);
    RunFrames(1, 0.02f);
    engine::Input::Move(from + by);
    RunFrames(1, 0.02f);
    engine::Input::Move(from + by + by);
    RunFrames(1, 0.02f);
    engine::Input::Release(from + by + by);
    RunFrames(1, 0.02f);
    return scene->Get<DragRecorder>()->events;
  };
  const float old_position = scene.At("list").Get<ScrollView>()->position().y;
  EXPECT_TRUE(drag({60, 30}).starts_with("bd"));
  EXPECT_EQ(scene.At("list").Get<ScrollView>()->position().y, old_position);
  EXPECT_EQ(drag({60, 60}), "");
  EXPECT_NE(scene.At("list").Get<ScrollView>()->position().y, old_position);
}

TEST_F(WidgetsTest, FinishedTweensAreReportedOnce) {
  const tests::Scene banner(
      R"({"name": "top", "components": {"UITweenCompleteCheck": {"CheckObject": "banner"}}, "children": [
    {"name": "banner", "components": {"TweenScale": {"duration": 0.5}}}]})");
  auto& check = *banner->Get<UITweenCompleteCheck>();
  RunFrames(2);
  EXPECT_FALSE(check.CheckTweenComplete());
  RunFrames(6);
  EXPECT_TRUE(check.CheckTweenComplete());
  EXPECT_FALSE(check.CheckTweenComplete());
  check.ResetInfo();
  EXPECT_TRUE(check.CheckTweenComplete());
}

TEST_F(WidgetsTest, ABlinkingImageIsOpaqueAfterItWasHidden) {
  const tests::Scene image(
      R"({"name": "top", "components": {"Picture": {}, "UIImageAlphaSwitch": {"DestImage": ".", "DurationTime": 0.2, "IntervalTime": 0.1, "Count": 2}}})");
  RunFrames(2);
  EXPECT_LT(image->Get<Picture>()->color->a, 0.5f);
  image->SetActive(false);
  EXPECT_EQ(image->Get<Picture>()->color->a, 1);
}

}  // namespace
