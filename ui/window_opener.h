#pragma once
#include "core/prefab_const_data.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/ui_popup_base.h"

// Opens a full-screen window. `name` is the name of its JSON file in content/templates, without the extension. If there
// is no such file, tells the player that the page isn't ready yet, and returns an empty reference.
template <class Window>
Ref<Window> ShowWindow(const std::string& name) {
  if (PrefabConstData::IsExistPrefabInfo(name)) {
    const auto window = UIPopupBase::ShowPopup<Window>(PrefabConstData::Find(name), POPUP_TYPE::Normal);
    if (!window) return nullptr;
    window->FitScreen();
    window->object().template EachInChildren<ScrollView>([](ScrollView& list) { list.SetVerticalPosition(1); });
    return window;
  }
  engine::Log("there is no " + name + " yet");
  Popups().ShowRefusal(TBL::Text("Lobby_PageSoon"));
  return nullptr;
}

// Opens a window with ShowWindow, and then fills it: passes `values` to its function SetPopup.
template <class Window, class... Values>
Ref<Window> OpenWindow(const std::string& name, const Values&... values) {
  const Ref<Window> window = ShowWindow<Window>(name);
  if (window) window->SetPopup(values...);
  return window;
}

// Returns the window that ShowWindow or OpenWindow has opened with this name, even if it is closed now. Returns an
// empty reference if the window has not been opened since the last scene change.
template <class Window>
Ref<Window> GetWindow(const std::string& name) {
  return PrefabConstData::IsExistPrefabInfo(name) ? UIPopupBase::GetPopup<Window>(PrefabConstData::Find(name))
                                                  : nullptr;
}
