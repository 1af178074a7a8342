#pragma once
// Data tables on their way into the content, and a look at what they refer to.
#include <string>
#include <vector>

namespace content {

// All that is wrong with the loaded tables, a line each: references that lead nowhere, lists that should run parallel,
// rows that a card, a pack or a class needs. The content is opened, so that pictures are found too.
std::vector<std::string> CheckTables();

// Parts of it.
void CheckReferences(std::vector<std::string>& faults);
void CheckRules(std::vector<std::string>& faults);

}  // namespace content
