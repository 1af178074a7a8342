#pragma once
#include "ui/page_ui.h"

class GuideMissionUI : public PageUI {};
