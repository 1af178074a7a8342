#pragma once
#include "core/singleton_mono.h"
#include "ui/tooltip.h"

// Keeps one tooltip of each kind, and shows at most one of them at a time. The next press closes the tooltip, as does a
// change of the screen's size, after which the tooltip would no longer be beside its widget.
class TooltipManager : public CSingletonMono<TooltipManager> {
 public:
  Ref<Tooltip> cardPackTooltip, textTooltip, monsterTooltip, cardTooltip;
  Ref<Tooltip> CardClassTooltip, badgeTooltip, questInfoTooltip, soulStoneInfoTooltip;
  Ref<Tooltip> activeTooltip;  // the tooltip that was requested last; empty after it has closed
  bool CheckTooltip = false;   // true if the active tooltip must close in the next frame

  // These functions hide the active tooltip and return the requested one, which the caller must show with SetToolTip.
  // They return an empty reference if the tooltip's template file is missing.
  Ref<Tooltip> GetCardPackTooltip() { return Activate(cardPackTooltip, "CardPackTooltip"); }
  Ref<Tooltip> GetCardClassTooltip() { return Activate(CardClassTooltip, "CardClassTooltip"); }
  Ref<Tooltip> GetMonsterTooltip() { return Activate(monsterTooltip, "MonsterTooltip"); }
  Ref<Tooltip> GetCardTooltip() { return Activate(cardTooltip, "CardTooltip"); }
  Ref<Tooltip> GetTextTooltip() { return Activate(textTooltip, "TextTooltip"); }
  Ref<Tooltip> GetBadgeTooltip() { return Activate(badgeTooltip, "BadgeTooltip"); }
  Ref<Tooltip> GetQuestInfoTooltip() { return Activate(questInfoTooltip, "QuestInfoTooltip"); }
  Ref<Tooltip> GetSoulStoneInfoTooltip() { return Activate(soulStoneInfoTooltip, "SoulStoneInfoTooltip"); }

  bool IsShown() const { return activeTooltip && activeTooltip->object().active(); }
  void CheckTooltipPos();  // if the active tooltip sticks out of the screen, moves it back

  void OnFrame() override;

 private:
  Ref<Tooltip> Activate(Ref<Tooltip>& tooltip, const std::string& name);

  double activation_time_ = 0;  // Clock::real when activeTooltip was requested
  Vector2 screen_;              // the screen's size at that time
};
