#pragma once
#include "core/singleton_mono.h"
#include "ui/tooltip.h"

// Keeps one tooltip of each kind, and shows at most one of them. Any press closes it, one frame later, so that what
// lies below still receives the press.
class TooltipManager : public CSingletonMono<TooltipManager> {
 public:
  Ref<Tooltip> cardPackTooltip, textTooltip, monsterTooltip, cardTooltip;
  Ref<Tooltip> CardClassTooltip, badgeTooltip, questInfoTooltip, soulStoneInfoTooltip;
  Ref<Tooltip> activeTooltip;  // the last one requested
  bool CheckTooltip = false;   // the active tooltip closes in the next frame

  // The caller then shows the tooltip with its SetToolTip. Empty if the content has no such tooltip.
  Ref<Tooltip> GetCardPackTooltip() { return HandOut(cardPackTooltip, "CardPackTooltip"); }
  Ref<Tooltip> GetCardClassTooltip() { return HandOut(CardClassTooltip, "CardClassTooltip"); }
  Ref<Tooltip> GetMonsterTooltip() { return HandOut(monsterTooltip, "MonsterTooltip"); }
  Ref<Tooltip> GetCardTooltip() { return HandOut(cardTooltip, "CardTooltip"); }
  Ref<Tooltip> GetTextTooltip() { return HandOut(textTooltip, "TextTooltip"); }
  Ref<Tooltip> GetBadgeTooltip() { return HandOut(badgeTooltip, "BadgeTooltip"); }
  Ref<Tooltip> GetQuestInfoTooltip() { return HandOut(questInfoTooltip, "QuestInfoTooltip"); }
  Ref<Tooltip> GetSoulStoneInfoTooltip() { return HandOut(soulStoneInfoTooltip, "SoulStoneInfoTooltip"); }

  bool IsShown() const { return activeTooltip && activeTooltip->object().active(); }
  void CheckTooltipPos();

  void OnFrame() override;

 private:
  Ref<Tooltip> HandOut(Ref<Tooltip>& kind, const std::string& name);

  int handed_out_ = 0;  // frame in which activeTooltip was requested
};
