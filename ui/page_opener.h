#pragma once
#include "core/prefab_const_data.h"
#include "engine/camera.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

// Shows a page. If `canvas` is empty, first creates the page from the template `name`, and sets `page` and `canvas`. If
// there is no such template, tells the player that the page isn't ready yet, and returns false. If the page already
// exists, scrolls its lists to the top.
template <class Page>
bool UIManager::OpenPage(const char* name, Ref<Page>& page, Ref<Canvas>& canvas) {
  if (canvas) {
    page->object().template EachInChildren<ScrollView>([](ScrollView& list) { list.SetVerticalPosition(1); });
    canvas->SetObjectActive(true);
    canvas->SetEnabled(true);
    return true;
  }
  const Ref<SceneObject> created =
      PrefabConstData::IsExistPrefabInfo(name) ? PrefabConstData::GetInstancePrefab(name) : nullptr;
  if (!created) {
    engine::Log("there is no page " + std::string(name) + " yet");
    Popups().ShowRefusal(TBL::Text("Lobby_PageSoon"));
    return false;
  }
  page = created->GetInChildren<Page>();
  canvas = page->object().template Get<Canvas>();
  canvas->SetEnabled(true);
  canvas->camera = engine::Camera::Main();
  return true;
}
