#include "app/dev_console.h"

#include <algorithm>

#include "engine/input.h"
#include "engine/scenes.h"

COMPONENT(Console::DevConsole, Component) {
  FIELDS(_consoleCanvas, _scrollRect, _consoleText, _togleButton, _consoleInput, _clipboardSize)
  CALLS(OnSend, OnTogle)
}

namespace Console {

static std::string Colored(const std::string& color, const std::string& text) {
  return "<color=" + color + ">" + text + "</color>";
}

const std::string DevConsole::NotRecognized = "Command not " + Colored(WarningColor, "recognized");
const std::string DevConsole::ExecutedSuccessfully = "Command executed " + Colored(ExecutedColor, "successfully");
const std::string DevConsole::ParametersAmount = "Wrong " + Colored(WarningColor, "amount of parameters");
const std::string DevConsole::TypeNotSupported = "Type of command " + Colored(WarningColor, "not supported");
const std::string DevConsole::SceneNotFound = "Scene " + Colored(WarningColor, "not found") +
                                              ". Make sure that you have placed it inside " +
                                              Colored(WarningColor, "build settings");
const std::string DevConsole::ClipboardCleared = "\nConsole clipboard " + Colored(OptionalColor, "cleared");

static std::string Banner() {
  const std::string line(81, '-');
  return line + "\n<size=30><color=#F9F0E6>Console</color></size> \n" + line + "\n\n" +
         "Type <color=orange>help</color> for list of available commands. \n" +
         "Type <color=orange>help <command></color> for command details. \n \n \n \n";
}

void DevConsole::OnCreated() {
  if (Instance) return;
  Instance = this;
  Commands.clear();
  engine::Scenes::Keep(object());
}

void DevConsole::OnStart() {
  _clipboard = List<std::string>(static_cast<size_t>(std::max(_clipboardSize, 0)));
  _consoleCanvas->SetEnabled(false);
  _consoleText->text = Banner();
  _consoleInput->Submitted.Add({this, [this](std::string) { OnSend(); }});
  CreateCommands();
}

void DevConsole::OnFrame() {
  if (engine::Input::WentDown(engine::Key::Tab)) {
    if (_consoleCanvas->enabled()) {
      OnTogle();
    } else {
      OpenColsole();
    }
  }
}

void DevConsole::CreateCommands() {
  CommandHelp::CreateCommand();
  CommandGetKeyValue::CreateCommand();
  CommandNetRequest::CreateCommand();
  CommandLoadScene::CreateCommand();
  CommandSceneList::CreateCommand();
  CommandClientGeneral::CreateCommand();
  const auto clear = CommandClearConsole::CreateCommand();
  clear->ConsoleTextRef = _consoleText;
  clear->ConsoleStartingInfo = *_consoleText->text;
}

ConsoleCommand* DevConsole::Find(const std::string& word) {
  const auto found = std::ranges::find(Commands, word, &std::pair<std::string, ConsoleCommandRef>::first);
  return found == Commands.end() ? nullptr : found->second.get();
}

void DevConsole::AddCommandsToConsole(const std::string& name, ConsoleCommandRef command) {
  if (!Find(name)) Commands.emplace_back(name, std::move(command));
}

void DevConsole::OnSend() {
  const std::string typed = _consoleInput->text();
  if (typed.empty()) return;
  AddMessageToConsole(typed);
  ParseInput(typed);
  _consoleInput->Set("");
}

void DevConsole::ParseInput(const std::string& input) {
  const auto is_space = [](char c) { return std::isspace(static_cast<unsigned char>(c)) != 0; };
  if (std::ranges::all_of(input, is_space)) {
    AddMessageToConsole(NotRecognized);
    return;
  }
  ConsoleCommand::Words words(1);
  for (const char c : input) {
    if (is_space(c)) {
      words.emplace_back();
    } else {
      words.back().push_back(c);
    }
  }
  ConsoleCommand* command = Find(words[0]);
  if (command) {
    command->RunCommand(words);
  } else {
    AddMessageToConsole(NotRecognized);
  }
  StartRoutine(ScrollDown());
}

Routine DevConsole::ScrollDown() {
  co_await Seconds{0.1f};
  _scrollRect->SetPosition({0, 0});
}

void DevConsole::AddMessageToConsole(const std::string& msg) { _consoleText->text = *_consoleText->text + msg + "\n"; }

void DevConsole::AddStaticMessageToConsole(const std::string& msg) {
  if (Instance) Instance->AddMessageToConsole(msg);
}

void DevConsole::OnTogle() {
  _consoleCanvas->SetEnabled(false);
  _consoleInput->Set("");
}

void DevConsole::StoreCommandInTheClipboard(const std::string& command) {
  _clipboard[_clipboardIndexer] = command;
  if (_clipboardIndexer < _clipboardSize - 1) {
    ++_clipboardIndexer;
    _clipboardCursor = _clipboardIndexer;
    return;
  }
  _clipboardIndexer = 0;
  _clipboardCursor = 0;
  std::ranges::fill(_clipboard, "");
  AddMessageToConsole(ClipboardCleared);
}

}  // namespace Console
