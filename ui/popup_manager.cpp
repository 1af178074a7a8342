#include "ui/popup_manager.h"

#include <algorithm>

#include "core/resource_manager.h"
#include "core/sound_manager.h"
#include "ui/ticker.h"
#include "ui/ui_manager.h"
#include "ui/ui_popup_base.h"

static constexpr int CloseSound = 100006;  // for the Escape key; the close buttons play the same sound
static constexpr int TickerCount = 5;      // how many short messages can be visible at the same time

// Also runs when the game restarts. The canvases survive the restart, so the old tickers and system popups must be
// destroyed.
void PopupManager::Init_PopupManager() {
  for (const Ref<Ticker>& ticker : std::exchange(TickerList, {}))
    if (ticker) ticker->object().Destroy();
  for (const Ref<UIPopupBase>& popup : std::exchange(SystemStack, {}))
    if (popup) popup->object().Destroy();
  PopupList.clear();
  PopupCached.clear();
  CommonPopupQueue.clear();
  TickerTransform = UI().Ticker_TF;
  SystemTransform = UI().SystemPopup_TF;
  for (int i = 0; i < TickerCount; ++i) {
    const Ref<SceneObject> created = SystemDef::MakeBuiltIn("UI/Ticker", TickerTransform);
    if (!created) return;
    created->SetActive(false);
    engine::ResetPlacement(*created);
    TickerList.push_back(created->Get<Ticker>());
  }
}

Ref<SceneObject> PopupManager::GetOrCreate(const std::string& path, POPUP_TYPE type) {
  if (type == POPUP_TYPE::Matching) return MatchingPopup ? Ref(&MatchingPopup->object()) : SystemDef::MakeBuiltIn(path);
  Ref<SceneObject>& cached = PopupCached[path];
  if (!cached)
    cached = type == POPUP_TYPE::Common ? SystemDef::MakeBuiltIn(path)
                                        : ResourceManager::Instance().InstantiatePrefab(path, nullptr);
  return cached;
}

Ref<UIPopupBase> PopupManager::Show(
    Ref<SceneObject> popup, PopupGetter get_popup, POPUP_TYPE type, PopupButtonClick callback, bool is_show) {
  if (!popup) return nullptr;
  popup->SetActive(false);
  const Ref<UIPopupBase> shown = get_popup(*popup);
  if (!shown) {
    popup->Destroy();
    return nullptr;
  }
  if (callback) shown->OnCallback_Click.Add(std::move(callback));
  shown->PopupType = type;
  PushPopup(shown);
  if (is_show) popup->SetActive(true);
  return shown;
}

// Returns whether an open popup lies in front of all pages, so that it would hide a new popup on a page. A CommonPopup
// (POPUP_TYPE::Common) doesn't count, since it must stay in front of new popups.
static bool IsPopupOverPages() {
  return std::ranges::any_of(Popups().PopupList, [](const Ref<UIPopupBase>& popup) {
    return popup && popup->PopupType != POPUP_TYPE::Common && popup->object().Shown() &&
           popup->object().GetInParent<Canvas>() == UI().UnderCanvas;
  });
}

// Returns the canvas for a new popup: the canvas of the current page if the popup would be visible there, otherwise
// UnderCanvas, which lies in front of all pages. A CommonPopup (POPUP_TYPE::Common) always opens on UnderCanvas, since
// the current page may ignore touches, for example during the tutorial.
static Canvas& CanvasFor(POPUP_TYPE type) {
  const bool is_visible_on_page = UI().NowUICanvas && UI().NowUICanvas->shown() && !IsPopupOverPages();
  return type != POPUP_TYPE::Common && is_visible_on_page ? *UI().NowUICanvas : *UI().UnderCanvas;
}

bool PopupManager::PushPopup(Ref<UIPopupBase> popup_base) {
  popup_base->EndClosing();  // a popup can be shown again while it still closes
  switch (popup_base->PopupType) {
    case POPUP_TYPE::Matching: MatchingPopup = popup_base; [[fallthrough]];
    case POPUP_TYPE::Normal:
    case POPUP_TYPE::Message:
    case POPUP_TYPE::Common:
      popup_base->SetCanvas(CanvasFor(popup_base->PopupType));
      PopupList.push_back(popup_base);
      return true;
    case POPUP_TYPE::System: SystemStack.push_back(popup_base); return true;
    case POPUP_TYPE::Ticker: break;
  }
  return false;
}

void PopupManager::RemovePopup(Ref<UIPopupBase> popup_base) {
  std::erase(SystemStack, popup_base);
  if (auto first = std::ranges::find(PopupList, popup_base); first != PopupList.end()) PopupList.erase(first);
  popup_base->ActiveFalse();
}

static bool IsOpen(const Ref<UIPopupBase>& popup) { return popup && popup->object().active() && !popup->IsClosing(); }

// Removes destroyed popups from both lists, and closed popups from PopupList. Closed popups can still be in PopupList,
// since a popup that was shown twice has two entries there, and RemovePopup removes only one of them.
void PopupManager::ForgetClosedPopups() {
  std::erase(SystemStack, nullptr);
  std::erase_if(PopupList, [](const Ref<UIPopupBase>& popup) { return !IsOpen(popup); });
}

bool PopupManager::IsAnyOpen() {
  ForgetClosedPopups();
  return !SystemStack.empty() || !PopupList.empty();
}

bool PopupManager::CloseLastPopup() {
  if (!IsAnyOpen()) return false;
  const auto& open = SystemStack.empty() ? PopupList : SystemStack;
  const Ref<UIPopupBase> last = open.back();
  last->OnEscape();  // may destroy the popup; then `last` is null
  if (!IsOpen(last)) Sounds().PlaySound(CloseSound);
  return true;
}

void PopupManager::CloseMatchingPopup() {
  MatchingPopup->SetObjectActive(false);
  RemovePopup(MatchingPopup);
}

// Called when the scene changes. Queued popups with a `cancel` callback open again in the next scene, since their
// callers wait for an answer. A callback counts as empty if its owner was destroyed with the old scene.
void PopupManager::RemovePopupAll() {
  for (const auto& [_, cached] : std::exchange(PopupCached, {}))
    if (cached) cached->Destroy();
  PopupList.clear();
  std::erase_if(CommonPopupQueue, [](const QueuedPopup& popup) { return !popup.cancel; });
}

void PopupManager::ShowTicker(const std::string& text) {
  for (const Ref<Ticker>& ticker : TickerList) {
    if (!ticker || ticker->object().active()) continue;
    ticker->SetText(text);
    return;
  }
}

void PopupManager::ShowRefusal(const std::string& reason) {
  constexpr int RefusedSound = 100012;
  Sounds().PlaySound(RefusedSound);
  ShowTicker(reason);
}
