#include "engine/widgets.h"
#include "tests/support.h"

using engine::Arrange, engine::Input, engine::Key;
using tests::ExpectFault, tests::RunFrames, tests::Scene;

// A component with functions that widgets call by name. Its members, such as `Close`, refer to widgets. If the template
// lacks one of these widgets, the engine creates it.
struct Page : Component {
  static inline std::string calls;
  Ref<Button> Close;
  Ref<Toggle> Sound;
  Ref<Slider> Volume;
  Ref<TextInput> Name;
  Ref<Dropdown> Server;
  Ref<ScrollView> Rows;

  void OnClickClose() { calls += "close "; }
  void OnClickDeck(int index) { calls += "deck " + std::to_string(index) + " "; }
  void OnSound(bool on) { calls += on ? "on " : "off "; }
  void OnVolume(float value) { calls += "volume " + Percent(value) + " "; }
  void OnName(std::string text) { calls += "name " + text + " "; }
  void OnServer(int index) { calls += "server " + std::to_string(index) + " "; }
  void OnTurn(const engine::PointerEvent& event) {
    calls += "turn " + std::to_string(static_cast<int>(event.delta.x)) + " ";
  }
  void OnFail() { throw std::runtime_error("OnFail fails"); }
  static std::string Percent(float value) { return std::to_string(static_cast<int>(value * 100)); }
};
COMPONENT(Page, Component) {
  FIELDS(Close, Sound, Volume, Name, Server, Rows)
  CALLS(OnClickClose, OnClickDeck, OnSound, OnVolume, OnName, OnServer, OnTurn, OnFail)
}

struct WidgetTest : testing::Test {
  WidgetTest() { TakeCalls(); }
  static std::string TakeCalls() { return std::exchange(Page::calls, ""); }
  // Taps the widget, and returns which functions of Page were called.
  static std::string Tap(const Component& widget) {
    Input::Tap(widget.object());
    RunFrames(1);
    return TakeCalls();
  }
  template <class T>
  static T& ComponentAt(const Scene& scene, std::string_view path) {
    return *scene.At(path).Get<T>();
  }
};

TEST_F(WidgetTest, WidgetsThatATemplateLeavesOutAreMadeAndWork) {
  Scene scene(R"({"name": "page", "components": {"Canvas": {}}, "children": [{"name": "all", "components": {
    "Rectangle": {"anchorMin": {"x": 0, "y": 0}, "anchorMax": {"x": 1, "y": 1}}, "Page": {}}}]})");
  Page& page = ComponentAt<Page>(scene, "all");
  RunFrames(1);
  int pressed = 0;
  page.Close->Clicked.Add({&page, [&] { ++pressed; }});
  Tap(*page.Close);
  EXPECT_EQ(pressed, 1);
  Tap(*page.Sound);
  EXPECT_TRUE(page.Sound->on());
  EXPECT_TRUE(page.Sound->mark->Shown());
  Tap(*page.Volume);
  EXPECT_NEAR(page.Volume->value(), 0.5f, 0.01f);
  Tap(*page.Name);
  Input::Text("홍길동");
  RunFrames(1);
  EXPECT_EQ(page.Name->text(), "홍길동");
  EXPECT_EQ(*page.Name->label->text, "홍길동");
  page.Server->SetOptions({"one", "two", "three"});
  Tap(*page.Server);
  // The child 0 is the hidden item from which the others are copied, so the option "two" is the child 2.
  Input::Tap(*page.Server->open_list()->GetInChildren<ScrollView>()->content->object().children()[2]);
  RunFrames(1);
  EXPECT_EQ(page.Server->value(), 1);
  EXPECT_EQ(*page.Server->caption->text, "two");
  EXPECT_EQ(page.Server->open_list(), nullptr);
}

TEST_F(WidgetTest, ButtonsCallTheFunctionThatTheirTemplateNames) {
  Scene scene(R"x({"name": "page", "components": {"Canvas": {}, "Page": {"Close": "button"}}, "children": [
    {"name": "button", "components": {"Rectangle": {}, "Picture": {}, "Button": {"calls": "OnClickDeck(3)"}}}]})x");
  auto& button = ComponentAt<Button>(scene, "button");
  button.Clicked.Add({&button, [] { Page::calls += "then "; }});
  RunFrames(1);
  EXPECT_EQ(Tap(button), "deck 3 then ");
  button.interactable = false;
  EXPECT_EQ(Tap(button), "");
  button.Click();
  EXPECT_EQ(TakeCalls(), "deck 3 then ");
  button.interactable = true;
  button.calls = "OnFail";
  ExpectFault("OnFail fails");
  EXPECT_EQ(Tap(button), "then ");
  button.calls = "OnClickMisspelt";
  ExpectFault("OnClickMisspelt");
  EXPECT_EQ(Tap(button), "then ");
  button.RemoveListeners();
  EXPECT_EQ(Tap(button), "");
}

TEST_F(WidgetTest, TriggersCallFunctionsOnPointerEvents) {
  Scene scene(R"x({"name": "page", "components": {"Canvas": {}, "Page": {}}, "children": [
    {"name": "card", "components": {"Rectangle": {}, "Picture": {},
      "PointerTrigger": {"press": "OnClickDeck(1)", "release": "OnClickDeck(2)"},
      "DragTrigger": {"drag": "OnTurn"}, "HoverTrigger": {"exit": "OnClickClose"}}}]})x");
  RunFrames(1);
  const Vector3 place = WorldPosition(scene.At("card"));
  ComponentAt<engine::DragTrigger>(scene, "card").Ended.Add({&*scene, [](const engine::PointerEvent&) {
    Page::calls += "end ";
  }});
  Input::Press({place.x, place.y});
  Input::Move({place.x + 30, place.y});
  Input::Release({place.x + 30, place.y});
  RunFrames(1);
  EXPECT_EQ(TakeCalls(), "deck 1 turn 30 deck 2 end close ");
}

TEST_F(WidgetTest, TogglesOfAGroupExcludeEachOther) {
  Scene scene(R"x({"name": "page", "components": {"Canvas": {}, "Page": {}, "ToggleGroup": {}}, "children": [
    {"name": "a", "components": {"Rectangle": {}, "Picture": {}, "Toggle": {"on": true, "group": "..", "calls": "OnSound"}}},
    {"name": "b", "position": {"x": 200}, "components": {"Rectangle": {}, "Picture": {}, "Toggle": {"group": "..", "calls": "OnClickDeck(2)"}}}]})x");
  auto &a = ComponentAt<Toggle>(scene, "a"), &b = ComponentAt<Toggle>(scene, "b");
  RunFrames(1);
  EXPECT_EQ(Tap(b), "off deck 2 ");
  EXPECT_EQ(Tap(b), "");  // a tap doesn't switch off the toggle that is on
  a.Set(true);
  EXPECT_EQ(TakeCalls(), "deck 2 on ");
  b.SetQuietly(true);
  EXPECT_FALSE(a.on());
  scene->Get<ToggleGroup>()->SetAllOff();
  EXPECT_EQ(TakeCalls(), "deck 2 ");
  EXPECT_FALSE(a.on());
  EXPECT_FALSE(b.on());
}

TEST_F(WidgetTest, SlidersNotifyUnlessSetQuietly) {
  Scene scene(R"x({"name": "page", "components": {"Canvas": {}, "Page": {}}, "children": [
    {"name": "s", "components": {"Rectangle": {"sizeDelta": {"x": 200, "y": 50}}, "Picture": {}, "Slider": {"calls": "OnVolume"}}}]})x");
  auto& slider = ComponentAt<Slider>(scene, "s");
  RunFrames(1);
  const Vector3 middle = WorldPosition(slider.object());
  Input::Press({middle.x, middle.y});
  Input::Move({middle.x + 50, middle.y + 500});
  RunFrames(1);
  Input::Release({middle.x + 50, middle.y + 500});
  RunFrames(1);
  EXPECT_EQ(TakeCalls(), "volume 50 volume 75 ");
  slider.SetQuietly(0.25f);
  slider.Set(0.25f);
  slider.Set(std::nanf(""));
  EXPECT_EQ(TakeCalls(), "");
  slider.Set(7);
  EXPECT_EQ(TakeCalls(), "volume 100 ");
  slider.max = 10;
  slider.whole = true;  // allows only whole numbers
  slider.Set(3.6f);
  EXPECT_EQ(slider.value(), 4);
}

struct TextInputTest : WidgetTest {
  // Must be destroyed after `scene`, because a field that is still selected adds an event when it is destroyed.
  std::string edit_events;
  Scene scene{R"x({"name": "page", "components": {"Canvas": {}, "Page": {}}, "children": [
    {"name": "t", "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 80}}, "Picture": {}, "TextInput": {"calls": "OnName"}}},
    {"name": "other", "position": {"x": 400}, "components": {"Rectangle": {}, "Picture": {}}}]})x"};
  TextInput& input = ComponentAt<TextInput>(scene, "t");

  TextInputTest() {
    input.EditEnded.Add({&input, [this](std::string text) { edit_events += "end " + text + " "; }});
    input.Submitted.Add({&input, [this](std::string text) { edit_events += "submit " + text + " "; }});
    RunFrames(1);
  }
  static void Type(std::initializer_list<std::variant<Key, const char*>> keys_and_texts) {
    for (const auto& key_or_text : keys_and_texts) {
      if (const Key* key = std::get_if<Key>(&key_or_text)) {
        Input::KeyDown(*key);
        Input::KeyUp(*key);
      } else {
        Input::Text(std::get<const char*>(key_or_text));
      }
    }
    RunFrames(1);
  }
};

TEST_F(TextInputTest, KeysAndTextsChangeTheSelectedField) {
  Type({"lost"});
  Tap(input);
  EXPECT_TRUE(Input::TakesText());
  Type({"가나é", Key::Left, Key::Backspace, "b", Key::Home, Key::Delete, Key::End, "🂡"});
  EXPECT_EQ(input.text(), "bé🂡");
  EXPECT_EQ(TakeCalls(), "name 가나é name 가é name 가bé name bé name bé🂡 ");
}

TEST_F(TextInputTest, AnUnfinishedSyllableIsShownButIsNoPartOfTheText) {
  Tap(input);
  input.SetQuietly("bé🂡");
  Input::KeyDown(Key::Home);
  Input::Compose("하");
  RunFrames(1);
  EXPECT_EQ(*input.label->text, "하bé🂡");
  EXPECT_EQ(input.text(), "bé🂡");
  Input::Compose("");
  RunFrames(1);
  EXPECT_EQ(*input.label->text, "bé🂡");
  EXPECT_EQ(TakeCalls(), "");
}

TEST_F(TextInputTest, TheTextIsCheckedAndSubmitted) {
  Tap(input);
  input.validator = [](const std::string&, size_t, char32_t typed) -> char32_t {
    return typed >= 'a' && typed <= 'z' ? typed - 32 : typed >= '0' && typed <= '9' ? typed : 0;
  };
  input.limit = 4;
  Type({"a-1가zxy"});
  EXPECT_EQ(input.text(), "A1ZX");
  input.secret = true;
  Type({Key::Backspace, Key::Enter});
  EXPECT_EQ(*input.label->text, "***");
  EXPECT_EQ(edit_events, "submit A1Z end A1Z ");
  Type({"5"});  // has no effect, since Enter has ended the editing
  EXPECT_EQ(input.text(), "A1Z");
  Tap(input);
  Input::Tap(scene.At("other"));
  RunFrames(1);
  EXPECT_EQ(edit_events, "submit A1Z end A1Z end A1Z ");
  EXPECT_EQ(input.label->object().children().size(), 0u);  // no caret is left
}

TEST_F(TextInputTest, PressingTheFieldOrEnterFinishesASyllable) {
  Tap(input);
  Input::Compose("한");
  Tap(input);
  EXPECT_EQ(input.text(), "한");
  Input::Compose("글");
  Type({Key::Enter});
  EXPECT_EQ(edit_events, "submit 한글 end 한글 ");
}

TEST_F(WidgetTest, TheCaretOfAnEmptyFieldIsBeforeItsPlaceholder) {
  Scene scene(R"x({"name": "page", "components": {"Canvas": {}}, "children": [
    {"name": "t", "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 80}}, "Picture": {}, "TextInput": {"label": "text", "placeholder": "hint"}},
     "children": [{"name": "text", "components": {"Rectangle": {}, "Label": {}}},
                  {"name": "hint", "components": {"Rectangle": {}, "Label": {"text": "Your name", "wrap": false}}}]}]})x");
  const auto& input = ComponentAt<TextInput>(scene, "t");
  RunFrames(1);
  Tap(input);
  const auto caret = [&] { return input.label->object().Find("Caret")->position->x; };
  EXPECT_LT(caret(), -20);
  Input::Text("i");
  RunFrames(1);
  EXPECT_GT(caret(), 0);
}

TEST_F(WidgetTest, ADropdownMakesANewListWheneverItOpens) {
  Scene scene(R"x({"name": "page", "components": {"Canvas": {}, "Page": {}}, "children": [
    {"name": "d", "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 80}}, "Picture": {},
                                 "Dropdown": {"calls": "OnServer", "list": "list", "item": "list/item", "options": ["x", "y"]}},
     "children": [{"name": "list", "position": {"y": -200}, "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 300}}, "Picture": {}, "Column": {}},
       "children": [{"name": "item", "components": {"Rectangle": {}, "Picture": {}, "Toggle": {"mark": "mark"}},
         "children": [{"name": "mark", "components": {"Rectangle": {}, "Label": {}}}]}]}]},
    {"name": "beside", "position": {"x": 400}, "components": {"Rectangle": {}, "Picture": {}, "Button": {"calls": "OnClickClose"}}}]})x");
  auto& dropdown = ComponentAt<Dropdown>(scene, "d");
  RunFrames(1);
  Tap(dropdown);
  ASSERT_TRUE(dropdown.open_list());
  const auto entries = dropdown.open_list()->children();
  ASSERT_EQ(entries.size(), 3u);  // the first one is the hidden item from which the others are copied
  EXPECT_FALSE(entries[0]->active());
  EXPECT_EQ(entries[1]->Get<Toggle>()->mark, entries[1]->children()[0]);
  EXPECT_TRUE(entries[1]->Get<Toggle>()->on());
  Input::Tap(*entries[2]);
  RunFrames(1);
  EXPECT_EQ(TakeCalls(), "server 1 ");
  EXPECT_FALSE(dropdown.open_list());
  dropdown.SetOptions({"p", "q", "r", "s"});
  Tap(dropdown);
  EXPECT_EQ(dropdown.open_list()->children().size(), 5u);
  EXPECT_EQ(Tap(ComponentAt<Button>(scene, "beside")), "");  // only closes the list, without pressing the button
  EXPECT_FALSE(dropdown.open_list());
  dropdown.Open();
  dropdown.SetObjectActive(false);
  EXPECT_FALSE(dropdown.open_list());
}
