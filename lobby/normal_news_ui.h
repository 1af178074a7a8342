#pragma once
#include "ui/ui_popup_base.h"

class NormalNewsInfo;
struct GameNewsInfo;

// The operators' news as a list, and one of them in full.
class NormalNewsUI : public UIPopupBase {
 public:
  Ref<SceneObject> Content;  // of the rows
  Ref<SceneObject> NewsInfoObject;
  Ref<Label> NewsInfo_TitleText, NewsInfo_InfoText;
  Ref<Button> NewsInfo_GotoLinkBtn;
  Ref<Label> NewsInfo_GotoLinkBtnText;
  List<Ref<NormalNewsInfo>> NormalNewsList;  // made so far
  Shared<GameNewsInfo> CurShowNewsInfo;      // in full

  static Ref<NormalNewsUI> ShowNormalNewsUI();
  void SetPopup() { Refresh(); }
  void Refresh();
  void ResetUI();
  void ShowNormalNewsInfo(Shared<GameNewsInfo> ShowInfo);
  void CloseNewsInfo();
  void OnClickNewsInfoClose() { CloseNewsInfo(); }
  void OnClickNewsInfoGotoLink();
  void OnClick_Close() override;
  void OnEscape() override { NewsInfoObject->active() ? CloseNewsInfo() : OnClick_Close(); }
};
