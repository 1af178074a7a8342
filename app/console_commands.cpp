#include "app/console_commands.h"

#include <algorithm>

#include "account/account_requests.h"
#include "app/dev_console.h"
#include "engine/format.h"
#include "engine/preferences.h"
#include "engine/scenes.h"
#include "engine/unicode.h"
#include "ui/ui_manager.h"

namespace Console {

static const std::string OptionalTag = std::string("<color=") + DevConsole::OptionalColor + ">";
static const std::string RequiredTag = std::string("<color=") + DevConsole::RequiredColor + ">";
// The console shows this text as it stands, including the braces.
static const std::string LiteralTag = "<color={RequiredColor}>";

void ConsoleCommand::AddCommandToConsole() { DevConsole::AddCommandsToConsole(Command, shared_from_this()); }
void ConsoleCommand::PrintLine(const std::string& line) { DevConsole::AddStaticMessageToConsole(line); }

template <class T>
static std::shared_ptr<T> CreateAndRegister() {
  auto command = std::make_shared<T>();
  command->AddCommandToConsole();
  return command;
}

// Returns the typed line without its first word, the command.
static std::string ArgumentText(const ConsoleCommand::Words& data) {
  std::string text = data[1];
  for (size_t i = 2; i < data.size(); ++i) text += " " + data[i];
  return text;
}

// ---- help ----

CommandHelp::CommandHelp() {
  Name = "Help";
  Command = "help";
  Description = "Returns description for specified command (or all available commands if parameter is not specified)";
  Help = "Syntax: help <command name> \n" + OptionalTag + "<command name></color> is optional";
  Example = "help set";
}

void CommandHelp::CreateCommand() { CreateAndRegister<CommandHelp>(); }

void CommandHelp::RunCommand(const Words& data) {
  if (data.size() == 1) {
    PrintLine(std::string(50, '-'));
    PrintLine("Available commands");
    for (int i = 0; const auto& [word, _] : DevConsole::Commands) PrintLine(std::to_string(++i) + ") " + word);
    return;
  }
  const ConsoleCommand* command = DevConsole::Find(data[1]);
  if (!command) {
    PrintLine(DevConsole::NotRecognized);
    return;
  }
  if (data.size() > 2) {
    PrintLine(DevConsole::ParametersAmount);
    return;
  }
  PrintLine(std::string(50, '-'));
  for (const auto& [title, text] :
      {std::pair("Title of command", command->Name), std::pair("Description", command->Description),
          std::pair("Usage", command->Help), std::pair("Example", command->Example)}) {
    PrintLine("<b>" + std::string(title) + "</b>");
    PrintLine(text + "\n");
  }
}

// ---- get ----

CommandGetKeyValue::CommandGetKeyValue() {
  Name = "Get key value";
  Command = "get";
  Description = "Returns value that is being held by specified key.";
  Help = "Syntax: get <type> <key> \n" + RequiredTag + "All parameters are required!</color>";
  Example = "get int money";
}

void CommandGetKeyValue::CreateCommand() { CreateAndRegister<CommandGetKeyValue>(); }

void CommandGetKeyValue::RunCommand(const Words& data) {
  using engine::Preferences;
  if (data.size() != 3) {
    PrintLine(DevConsole::ParametersAmount);
    return;
  }
  const std::string type = engine::ToLower(data[1]);
  const std::string& key = data[2];
  std::string value;
  if (type == "int")
    value = std::to_string(Preferences::GetInt(key));
  else if (type == "float")
    value = engine::Format("{0}", Preferences::GetFloat(key));
  else if (type == "string")
    value = Preferences::IsSecret(key) ? "(secret)" : Preferences::GetString(key);
  else {
    PrintLine(DevConsole::TypeNotSupported);
    return;
  }
  PrintLine(std::string("<color=") + DevConsole::WarningColor + ">returned value -></color> " + value);
}

// ---- net and @ ----

CommandNetRequest::CommandNetRequest() {
  Name = "Network Command Request";
  Command = "net";
  Description = "Send the command to the server.";
  Help = "Syntax: net <command> <value> \n" + RequiredTag + "All parameters are required!</color>";
  Example =
      "net card 0 : get all card \nnet cardlv [1~15] : set all card level [1~15] \nnet entermaze [mapid] : enter maze "
      "[id]";
}

void CommandNetRequest::CreateCommand() { CreateAndRegister<CommandNetRequest>(); }

void CommandNetRequest::RunCommand(const Words& data) {
  if (data.size() < 2) {
    PrintLine(DevConsole::TypeNotSupported);
    return;
  }
  const std::string text = "/" + ArgumentText(data);
  NetworkVeltrane::ReqSendCommand(text);
  PrintLine(LiteralTag + " Sended </color> : " + text);
}

CommandClientGeneral::CommandClientGeneral() {
  Name = "Client General Command";
  Command = "@";
  Description = "Client General Command Process.";
  Help = "Syntax: @ <command> <value> \n" + RequiredTag + "All parameters are required!</color>";
  Example =
      "@ AddNormalNotice NoticeImageType[0:All, 1~6:ImageType] : Add Normal Notice \n@ AddImageNotice : Add Image "
      "Notice";
}

void CommandClientGeneral::CreateCommand() { CreateAndRegister<CommandClientGeneral>(); }

void CommandClientGeneral::RunCommand(const Words& data) {
  if (data.size() < 2) {
    PrintLine(DevConsole::TypeNotSupported);
    return;
  }
  UI().ProcessClientCommand(ArgumentText(data));
  PrintLine(LiteralTag + " Client Command </color> : " + ArgumentText(data));
}

// ---- scenes ----

CommandLoadScene::CommandLoadScene() {
  Name = "Load Scene";
  Command = "loadScene";
  Description = "Loads specified level (scene). Scene name/id must be valid!";
  Help = "Syntax: loadScene <scene name or Id> \n" + RequiredTag + "<scene name or Id></color> is required!";
  Example = "loadScene 3, loadScene Test";
}

void CommandLoadScene::CreateCommand() { CreateAndRegister<CommandLoadScene>(); }

// Returns the name of the scene with this index, or an empty text if there is none. If the argument is already a name,
// returns it unchanged.
static std::string SceneName(const std::string& name_or_index) {
  constexpr size_t MaxDigits = 6;
  const auto is_digit = [](char c) { return c >= '0' && c <= '9'; };
  if (!std::ranges::all_of(name_or_index, is_digit)) return name_or_index;
  if (name_or_index.empty() || name_or_index.size() > MaxDigits) return "";
  const List<std::string> scenes = engine::Scenes::BuiltIn();
  const size_t index = std::stoul(name_or_index);
  return index < scenes.size() ? scenes[index] : "";
}

void CommandLoadScene::RunCommand(const Words& data) {
  if (data.size() != 2) {
    PrintLine(DevConsole::ParametersAmount);
    return;
  }
  const std::string scene = SceneName(data[1]);
  if (!engine::Scenes::CanLoad(scene)) {
    PrintLine(DevConsole::SceneNotFound);
    return;
  }
  PrintLine(std::string("<color=") + DevConsole::ExecutedColor + ">Executing</color> scene change command..");
  engine::Scenes::LoadOverFrames(scene);
}

CommandSceneList::CommandSceneList() {
  Name = "Scene list";
  Command = "sceneList";
  Description = "Returns list of available scenes and their corresponding Id's.";
  Help = "Syntax: sceneList";
  Example = "sceneList";
}

void CommandSceneList::CreateCommand() { CreateAndRegister<CommandSceneList>(); }

void CommandSceneList::RunCommand(const Words& data) {
  if (data.size() != 1) {
    PrintLine(DevConsole::ParametersAmount);
    return;
  }
  PrintLine(std::string("\n<color=") + DevConsole::ExecutedColor + ">List of available scenes</color>");
  for (int i = 0; const std::string& scene : engine::Scenes::BuiltIn())
    PrintLine(engine::Format("{0}) {1}", i++, scene));
}

// ---- clear ----

CommandClearConsole::CommandClearConsole() {
  Name = "Clear console terminal";
  Command = "clear";
  Description = "Removes all commands data from the window.";
  Help = "Syntax: clear";
  Example = "clear";
}

std::shared_ptr<CommandClearConsole> CommandClearConsole::CreateCommand() {
  return CreateAndRegister<CommandClearConsole>();
}

void CommandClearConsole::RunCommand(const Words& data) {
  if (data.size() != 1) {
    PrintLine(DevConsole::ParametersAmount);
    return;
  }
  ConsoleTextRef->text = ConsoleStartingInfo;
}

}  // namespace Console
