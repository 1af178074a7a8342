#include "tutorial/tutorial_agent.h"

COMPONENT(TutorialAgent, Component) {}
