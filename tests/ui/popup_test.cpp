#include "ui/popup_manager.h"

#include <filesystem>

#include "app/scene_change_manager.h"
#include "engine/preferences.h"
#include "lobby/nickname_change_popup.h"
#include "tables/text_tables.h"
#include "tests/ui/user_interface_fixture.h"
#include "ui/common_popup.h"
#include "ui/download_ui.h"
#include "ui/system_popup.h"
#include "ui/ticker.h"
#include "ui/ui_button_sound.h"

using tests::RunFrames;

namespace {

std::string calls;  // each callback made by Record() appends its letter when it runs
Action<> Record(char letter) {
  return {&Popups(), [letter] { calls += letter; }};
}

struct PopupTest : tests::UserInterfaceTest {
  PopupTest() { calls.clear(); }
  static CommonPopup& popup() { return *UIPopupBase::GetPopup<CommonPopup>("UI/CommonPopup"); }
  static void FinishAnimation() { RunFrames(20, 0.02f); }  // opening and closing take 0.3 seconds
  static std::string TextsOfSystemPopups() {
    std::string texts;
    for (const auto& popup : Popups().SystemStack) texts += *popup.As<SystemPopup>()->SystemText->text;
    return texts;
  }
};

TEST_F(PopupTest, AButtonInAPopupPlaysItsSoundOncePerPress) {
  const tests::Scene scene{R"({"name": "Page", "components": {"Canvas": {"sorting": 9}}, "children": [{"name": "Popup",
    "components": {"Rectangle": {}, "UIPopup": {"CallbackButtons": {"OkButton": "Ok"}}},
    "children": [{"name": "Ok", "components": {"Rectangle": {}, "Picture": {}, "Button": {}, "UIButtonSound": {"SoundID": 100003}}}]}]})"};
  RunFrames(2, 0.02f);
  const size_t sounds_before = engine::Audio::Playing().size();
  Button& ok = *scene->Find("Popup/Ok")->Get<Button>();
  ok.Click();
  EXPECT_EQ(engine::Audio::Playing().size(), sounds_before + 1);
  ReplaceClickAction(ok, nullptr);
  ok.Click();
  EXPECT_EQ(engine::Audio::Playing().size(), sounds_before + 2) << "also after its action was replaced";
}

TEST_F(PopupTest, AToggleSoundsOnlyWhenThePlayerTouchesIt) {
  const tests::Scene scene{R"({"name": "any", "components": {"Canvas": {}, "Rectangle": {}}, "children": [
    {"name": "Box", "components": {"Rectangle": {"sizeDelta": {"x": 100, "y": 100}}, "Picture": {}, "Toggle": {},
     "UIButtonSound": {"SoundID": 100003}}}]})"};
  RunFrames(2, 0.02f);
  const size_t sounds_before = engine::Audio::Playing().size();
  scene->Find("Box")->Get<Toggle>()->Set(true);
  EXPECT_EQ(engine::Audio::Playing().size(), sounds_before);
  engine::Input::Tap(scene.At("Box"));
  RunFrames(2, 0.02f);
  EXPECT_FALSE(scene->Find("Box")->Get<Toggle>()->on());
  EXPECT_EQ(engine::Audio::Playing().size(), sounds_before + 1);
}

TEST_F(PopupTest, EachWayToCloseAQuestionRunsItsCallbackOnce) {
  struct Case {
    const char* expected;
    void (*ask)();
    Ref<Button> CommonPopup::* pressed;  // null for the Escape key
  };
  const auto two_buttons = [] { CommonPopup::ShowCommonPopup("", "?", "yes", "no", Record('y'), Record('n')); };
  const auto one_button = [] { CommonPopup::ShowCommonPopup("", "?", "yes", Record('y'), Record('n')); };
  const auto no_cancel = [] { CommonPopup::ShowCommonPopup("", "?", "yes", Record('y'), POPUP_TYPE::Common); };
  const Case cases[] = {
      {"y", two_buttons, &CommonPopup::btn_2_ok},
      {"n", two_buttons, &CommonPopup::btn_2_cancel},
      {"n", two_buttons, &CommonPopup::CloseBtn},
      {"n", two_buttons, nullptr},
      {"y", one_button, &CommonPopup::btn_1_ok},
      {"n", one_button, nullptr},
      {"y", no_cancel, &CommonPopup::btn_1_ok},
      {"", no_cancel, nullptr},
  };
  for (const Case& question : cases) {
    calls.clear();
    question.ask();
    FinishAnimation();
    if (question.pressed) {
      const SceneObject& button = (popup().*question.pressed)->object();
      Touch(button);
      Touch(button);  // while the popup closes, so this press has no effect
    } else {
      Escape();
    }
    FinishAnimation();
    EXPECT_EQ(calls, question.expected) << (&question - cases);
    EXPECT_FALSE(popup().object().active());
  }
  EXPECT_TRUE(Popups().PopupList.empty());
}

TEST_F(PopupTest, TheEscapeKeySoundsLikeTheCloseButton) {
  const auto sound_of = [](void (*close)()) {
    CommonPopup::ShowCommonPopup("", "?", "yes", Record('y'), POPUP_TYPE::Common);
    FinishAnimation();
    const size_t sounds_before = engine::Audio::Playing().size();
    close();
    EXPECT_EQ(engine::Audio::Playing().size(), sounds_before + 1);
    const engine::AssetRef sound = engine::Audio::Playing().back().clip;
    FinishAnimation();
    return sound;
  };
  EXPECT_EQ(sound_of([] { Escape(); }), sound_of([] { popup().CloseBtn->Click(); }));
}

TEST_F(PopupTest, ADecisionIgnoresTheEscapeKey) {
  CommonPopup::ShowDecision("", "?", "yes", "no", Record('y'), Record('n'));
  FinishAnimation();
  EXPECT_FALSE(popup().CloseBtn->object().Shown());
  Escape();
  FinishAnimation();
  EXPECT_EQ(calls, "");
  Touch(popup().btn_2_ok->object());
  FinishAnimation();
  EXPECT_EQ(calls, "y");
}

TEST_F(PopupTest, QuestionsAreShownOneAfterTheOther) {
  CommonPopup::ShowCommonPopup("", "first", "yes", Record('1'), POPUP_TYPE::Common);
  CommonPopup::ShowCommonPopup("", "second", "yes", "no", Record('2'), Record('x'));
  FinishAnimation();
  EXPECT_EQ(*popup().Msg->text, "first");
  Touch(popup().btn_1_ok->object());
  Escape();  // has no effect while the first question closes
  FinishAnimation();
  EXPECT_EQ(*popup().Msg->text, "second");
  Touch(popup().btn_2_ok->object());
  FinishAnimation();
  EXPECT_EQ(calls, "12");
  EXPECT_FALSE(Popups().CloseLastPopup());
}

TEST_F(PopupTest, ARepeatedNoticeIsShownOnce) {
  for (int attempt = 0; attempt < 2; ++attempt) {
    for (int call = 0; call < 2; ++call) {
      CommonPopup::ShowNotice("room", "there is none");
      FinishAnimation();
    }
    Escape();
    FinishAnimation();
    EXPECT_FALSE(CommonPopup::IsOpenOrQueued());
  }
}

TEST_F(PopupTest, AQuestionStaysInFrontOfWindowsThatOpenLater) {
  CommonPopup::ShowCommonPopup("", "?", "yes", "no", Record('y'), Record('n'));
  FinishAnimation();
  SceneObject& later = SceneObject::Root().AddChild("Later");
  later.Add<UIPopup>();
  UIPopupBase::ShowPopup<UIPopup>(&later, POPUP_TYPE::Normal);
  FinishAnimation();
  EXPECT_EQ(popup().object().parent()->children().back(), &popup().object());
  EXPECT_EQ(later.GetInParent<Canvas>(), UI().NowUICanvas)
      << "the window must open on the page's canvas: on the question's canvas, it would cover pages that open later";
  Escape();
  FinishAnimation();
  EXPECT_EQ(calls, "n");
  EXPECT_TRUE(later.active());
}

TEST_F(PopupTest, AQuestionOpensInFrontOfTheNicknamePopupAndTheDownloadScreen) {
  UI().ShowNickNameChangePopup();
  const Ref<Component> covers[] = {UI().NickNameChangePopup, UI().downloadUI};
  for (const Ref<Component>& cover : covers) {
    cover->SetObjectActive(true);
    calls.clear();
    CommonPopup::ShowCommonPopup("", "?", "yes", "no", Record('y'), Record('n'));
    FinishAnimation();
    Touch(popup().btn_2_ok->object());
    FinishAnimation();
    EXPECT_EQ(calls, "y");
    EXPECT_TRUE(cover->object().Shown());
    cover->SetObjectActive(false);
  }
}

TEST_F(PopupTest, AWindowThatWasShownTwiceClosesWithOnePress) {
  SceneObject& window = SceneObject::Root().AddChild("Window");
  window.Add<UIPopup>();
  for (int i = 0; i < 2; ++i) UIPopupBase::ShowPopup<UIPopup>(&window, POPUP_TYPE::Normal);
  Escape();
  EXPECT_FALSE(window.active() || Popups().IsAnyOpen());
}

TEST_F(PopupTest, APopupStaysClosedIfItsPageWasHiddenWhileItClosed) {
  const Ref<SceneObject> window = SystemDef::MakeBuiltIn("UI/CommonPopup");
  const auto open = [&] { return UIPopupBase::ShowPopup<CommonPopup>(window, POPUP_TYPE::Normal); };
  const Ref<CommonPopup> popup = open();
  FinishAnimation();
  Escape();
  ASSERT_TRUE(popup->IsClosing());
  page->SetActive(false);
  page->SetActive(true);
  EXPECT_FALSE(window->active());
  open();
  EXPECT_TRUE(window->Shown() && Popups().IsAnyOpen());
}

TEST_F(PopupTest, APopupThatReopensWhileItFadesOutIsOpaque) {
  const auto ask = [] { CommonPopup::ShowCommonPopup("", "?", "yes", "no", nullptr, nullptr); };
  ask();
  FinishAnimation();
  Escape();
  RunFrames(7, 0.02f);
  const Ref fade = popup().object().Get<engine::Fade>();
  EXPECT_TRUE(popup().object().active() && *fade->alpha > 0 && *fade->alpha < 0.6f);
  ask();
  FinishAnimation();
  EXPECT_TRUE(popup().object().Shown() && *fade->alpha == 1);
}

TEST_F(PopupTest, AQuestionFollowsThePlayerToAnotherPage) {
  const tests::Scene next{R"({"name": "Next", "components": {"Canvas": {}}})"};
  CommonPopup::ShowCommonPopup("", "?", "yes", "no", Record('y'), Record('n'));
  FinishAnimation();
  page->SetActive(false);
  UI().NowUICanvas = next->Get<Canvas>();
  FinishAnimation();
  ASSERT_TRUE(popup().object().Shown());
  Touch(popup().btn_2_ok->object());
  FinishAnimation();
  EXPECT_EQ(calls, "y");
  EXPECT_FALSE(Popups().CloseLastPopup());
}

TEST_F(PopupTest, AQuestionWithACancelCallbackIsAskedAgainInTheNextScene) {
  CommonPopup::ShowCommonPopup("", "open", "yes", Record('o'), Record('1'));
  CommonPopup::ShowCommonPopup("", "notice", "yes", Record('n'), POPUP_TYPE::Common);
  CommonPopup::ShowCommonPopup("", "waits", "yes", Record('w'), Record('2'));
  FinishAnimation();
  SceneChangeManager::Instance().loading = true;
  Popups().RemovePopupAll();
  FinishAnimation();
  EXPECT_TRUE(Popups().PopupList.empty());
  SceneChangeManager::Instance().loading = false;
  for (int i = 0; i < 2; ++i) {
    FinishAnimation();
    Escape();
  }
  EXPECT_EQ(calls, "12") << "both questions were asked again, but not the notice, which has no cancel callback";
}

TEST_F(PopupTest, AQuestionIsNotAskedAgainIfItsOwnerWasDestroyedWithTheOldScene) {
  SceneObject& owner = SceneObject::Root().AddChild("Owner");
  CommonPopup::ShowCommonPopup("", "?", "yes", nullptr, {&owner, [] {}});
  owner.Destroy();
  Popups().RemovePopupAll();
  EXPECT_FALSE(CommonPopup::IsOpenOrQueued());
}

TEST_F(PopupTest, TheButtonOfAQuestionCanOpenTheNextQuestion) {
  CommonPopup::ShowCommonPopup("", "buy?", "yes",
      {&Popups(), [] { CommonPopup::ShowCommonPopup("", "sure?", "yes", Record('s'), POPUP_TYPE::Common); }},
      POPUP_TYPE::Common);
  FinishAnimation();
  Touch(popup().btn_1_ok->object());
  FinishAnimation();
  ASSERT_TRUE(popup().object().active());
  EXPECT_EQ(*popup().Msg->text, "sure?");
  Touch(popup().btn_1_ok->object());
  FinishAnimation();
  EXPECT_EQ(calls, "s");
  EXPECT_TRUE(Popups().PopupList.empty());
}

TEST_F(PopupTest, AQuestionCanBeAnsweredWithoutAPage) {
  const Ref<Canvas> canvas = std::exchange(UI().NowUICanvas, nullptr);
  CommonPopup::ShowCommonPopup("", "?", "yes", Record('y'), POPUP_TYPE::Common);
  FinishAnimation();
  Touch(popup().btn_1_ok->object());
  FinishAnimation();
  EXPECT_EQ(calls, "y");
  EXPECT_FALSE(Popups().CloseLastPopup());
  UI().NowUICanvas = canvas;
}

TEST_F(PopupTest, EscapeClosesTheSystemPopupOnTop) {
  SystemPopup::ShowPopup("a", Record('a'));
  SystemPopup::ShowPopup("b", Record('b'));
  SystemPopup::ShowPopup("c", Record('c'));
  const Ref<UIPopupBase> lower = Popups().SystemStack[0];
  lower->OnClick_OK();  // must close this popup, not the one on top
  EXPECT_EQ(TextsOfSystemPopups(), "bc");
  EXPECT_FALSE(lower);
  Escape();
  EXPECT_EQ(TextsOfSystemPopups(), "b");
  Escape();
  EXPECT_EQ(calls, "acb");
}

TEST_F(PopupTest, ARestartReplacesTheTickers) {
  Popups().Init_PopupManager();  // the start of the game has called this before
  EXPECT_EQ(Popups().TickerList.size(), 5u);
}

TEST_F(PopupTest, AFailureToSaveTheSettingsIsShownOnce) {
  const std::string blocked = engine::Device::data_folder + "/settings.new";
  engine::Preferences::Save();
  std::filesystem::create_directories(blocked);  // Save fails, since it must create a file with this name
  tests::ExpectFault(blocked);
  engine::Preferences::SetInt("any", 1);
  RunFrames(5, 1.1f);
  EXPECT_EQ(TextsOfSystemPopups(), TBL::Text("Popup_Storage_Lost"));
  std::filesystem::remove(blocked);
  engine::Preferences::Delete("any");
  RunFrames(2, 1.1f);
  EXPECT_FALSE(engine::Preferences::SaveFailed());
}

TEST_F(PopupTest, ASixthTickerIsDropped) {
  for (const char* text : {"1", "2", "3", "4", "5", "6"}) Popups().ShowTicker(text);
  std::string shown;
  for (const auto& ticker : Popups().TickerList) shown += *ticker->text->text;
  EXPECT_EQ(shown, "12345");
  RunFrames(21, 0.1f);
  Popups().ShowTicker("7");
  EXPECT_TRUE(Popups().TickerList[0]->object().active());
  EXPECT_FALSE(Popups().TickerList[1]->object().active());
  EXPECT_EQ(*Popups().TickerList[0]->text->text, "7");
}

}  // namespace
