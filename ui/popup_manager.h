#pragma once
#include <deque>
#include <map>

#include "core/singleton.h"
#include "core/system_def.h"

class Ticker;
class UIPopupBase;

enum class POPUP_TYPE { Normal, Message, Common, Ticker, System, Matching };
enum class POPUP_BUTTON_CLICK_TYPE { Invalid, Ok, Cancel, Close };

// Keeps track of open popups, and caches closed ones to show them again.
class PopupManager : public Singleton<PopupManager> {
 public:
  using PopupButtonClick = Action<POPUP_BUTTON_CLICK_TYPE>;

  List<Ref<UIPopupBase>> PopupList;    // open popups, except for system popups; the last one is on top
  List<Ref<UIPopupBase>> SystemStack;  // open system popups, which lie in front of everything; the last one is on top
  Ref<UIPopupBase> MatchingPopup;
  std::map<std::string, Ref<SceneObject>> PopupCached;  // popups that can be shown again, by the path of their template
  Ref<SceneObject> TickerTransform, SystemTransform;
  List<Ref<Ticker>> TickerList;

  // A question or a notice for the player, which CommonPopup shows.
  struct QueuedPopup {
    std::function<void()> show;
    Action<> cancel;  // only tells RemovePopupAll whether the popup must open again; CommonPopup calls its own copy
  };
  std::deque<QueuedPopup> CommonPopupQueue;  // the first one is open; the others wait until it is closed

  void Init_PopupManager();

  template <class T>
  Ref<T> ShowPopup(const std::string& path, POPUP_TYPE type, PopupButtonClick callback, bool is_show) {
    return Show(GetOrCreate(path, type), GetPopupOf<T>, type, std::move(callback), is_show).template As<T>();
  }
  template <class T>
  Ref<T> ShowMsgPopup(const std::string& path, POPUP_TYPE type, PopupButtonClick callback, bool is_show) {
    return Show(SystemDef::MakeBuiltIn(path, SystemTransform), GetPopupOf<T>, type, std::move(callback), is_show)
        .template As<T>();
  }
  template <class T>
  Ref<T> ShowPopup(Ref<SceneObject> popup, POPUP_TYPE type, PopupButtonClick callback, bool is_show) {
    return Show(popup, GetPopupOf<T>, type, std::move(callback), is_show).template As<T>();
  }
  template <class T>
  Ref<T> GetPopup(const std::string& path) {
    auto cached = PopupCached.find(path);
    return cached != PopupCached.end() && cached->second ? cached->second->template Get<T>() : nullptr;
  }

  bool PushPopup(Ref<UIPopupBase> popup_base);
  void RemovePopup(Ref<UIPopupBase> popup_base);
  bool CloseLastPopup();
  bool IsAnyOpen();
  void CloseMatchingPopup();
  void RemovePopupAll();
  void Clear() {
    CommonPopupQueue.clear();
    RemovePopupAll();
  }

  // Shows a message for two seconds. Does nothing if too many messages are visible already.
  void ShowTicker(const std::string& text);
  // Tells the player why something isn't possible: shows `reason` like ShowTicker, and plays a sound.
  void ShowRefusal(const std::string& reason);

 private:
  using PopupGetter = Ref<UIPopupBase> (*)(SceneObject&);
  template <class T>
  static Ref<UIPopupBase> GetPopupOf(SceneObject& popup) {
    return popup.Get<T>();
  }

  void ForgetClosedPopups();
  Ref<SceneObject> GetOrCreate(const std::string& path, POPUP_TYPE type);
  Ref<UIPopupBase> Show(
      Ref<SceneObject> popup, PopupGetter get_popup, POPUP_TYPE type, PopupButtonClick callback, bool is_show);
};

inline PopupManager& Popups() { return PopupManager::Instance(); }
