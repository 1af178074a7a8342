#pragma once
#include "ui/ui_popup_base.h"

class NormalNewsInfo;
struct GameNewsInfo;

// The list of the operators' news, and a panel that shows the full text of one of them.
class NormalNewsUI : public UIPopupBase {
 public:
  Ref<SceneObject> Content;  // parent of the rows
  Ref<SceneObject> NewsInfoObject;
  Ref<Label> NewsInfo_TitleText, NewsInfo_InfoText;
  Ref<Button> NewsInfo_GotoLinkBtn;
  Ref<Label> NewsInfo_GotoLinkBtnText;
  List<Ref<NormalNewsInfo>> NormalNewsList;  // rows that were created so far
  Shared<GameNewsInfo> CurShowNewsInfo;      // the news in the panel, or null

  static Ref<NormalNewsUI> ShowNormalNewsUI();
  void SetPopup() { Refresh(); }
  void Refresh();
  void ResetUI();
  void ShowNormalNewsInfo(Shared<GameNewsInfo> ShowInfo);
  void CloseNewsInfo();
  void OnClickNewsInfoClose() { CloseNewsInfo(); }
  void OnClickNewsInfoGotoLink();
  void OnClick_Close() override;
  void OnEscape() override;
};
