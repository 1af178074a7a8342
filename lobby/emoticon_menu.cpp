#include "lobby/emoticon_menu.h"

#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "core/prefab_const_data.h"
#include "lobby/emoticon_ani.h"
#include "tables/avatar_tables.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"

COMPONENT(EmoticonMenu, Component) {
  FIELDS(battleUI, EmoticonMenuBG, EmoticonMenuBGEvent, EmoticonMenuUI, EmoticonUse_On, EmoticonUse_Off, Emoticons)
  CALLS(OnClickEmoticonMenuOpenToggle, OnClickEmoticonMenuUsedToggle)
}

static constexpr int MaxEmoticons = 6;

void EmoticonMenu::OnClickEmoticonMenuOpenToggle() {
  if (!EmoticonMenuUI) return;
  RefreshEmoticonUseImage(battleUI->UseEmoticon);
  const bool open = !EmoticonMenuUI->active();
  SetEmoticonMenuUI(open);
  if (open) RefreshEmoticonUI();
}

void EmoticonMenu::SetEmoticonMenuUI(bool is_open) {
  for (const Ref<SceneObject>& part : {EmoticonMenuUI, EmoticonMenuBG, EmoticonMenuBGEvent}) part->SetActive(is_open);
}

void EmoticonMenu::RefreshEmoticonUI() {
  if (!Emoticons || !EmoticonList.empty()) return;
  for (int i = 0; i < std::min(Battle().GetMyEmoticonCount(), MaxEmoticons); ++i) {
    const int id = Battle().GetMyEmoticonID(i);
    const auto row = TBL::EMOTICONDATA_TABLE::FindById(id);
    const Ref<SceneObject> object = row ? PrefabConstData::Make(row->PrefabPath, *Emoticons) : nullptr;
    const Ref<EmoticonAni> emoticon = object ? object->Get<EmoticonAni>() : nullptr;
    if (!emoticon) continue;
    emoticon->SetClickEventCallback(id, {this, [this](int chosen) { OnEmoticonClick(chosen); }});
    EmoticonList.push_back(emoticon);
  }
}

void EmoticonMenu::RefreshEmoticonUseImage(bool is_enabled) {
  EmoticonUse_On->SetObjectActive(is_enabled);
  EmoticonUse_Off->SetObjectActive(!is_enabled);
}

void EmoticonMenu::OnClickEmoticonMenuUsedToggle() {
  battleUI->UseEmoticon = !battleUI->UseEmoticon;
  RefreshEmoticonUseImage(battleUI->UseEmoticon);
}

void EmoticonMenu::OnEmoticonClick(int emoticon_id) {
  if (!battleUI->UseEmoticon) {
    Popups().ShowRefusal(TBL::Text("PVP_Alert_DisableEmo"));
    return;
  }
  const auto ask_to_wait = [] { Popups().ShowRefusal(TBL::Text("PVP_Alert_CoolTime")); };
  if (battleUI->IsMyEmoticonPlay() || battleUI->IsExistMyEmoticonPlayObject()) {
    ask_to_wait();
    return;
  }
  if (!TBL::EMOTICONDATA_TABLE::FindById(emoticon_id)) return;
  if (!NetworkVeltrane::SendBattleZoneEmoticonUse(emoticon_id)) {
    ask_to_wait();
    return;
  }
  battleUI->CloseNolloMenuUI();
}
