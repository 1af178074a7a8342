#pragma once
#include "app/console_commands.h"
#include "engine/widgets.h"

namespace Console {

// A console in which developers type commands.
class DevConsole : public Component {
 public:
  using ConsoleCommandRef = std::shared_ptr<ConsoleCommand>;

  static constexpr const char *RequiredColor = "#FA8072", *OptionalColor = "#00FF7F", *WarningColor = "#ffcc00",
                              *ExecutedColor = "#e600e6";
  static const std::string NotRecognized, ExecutedSuccessfully, ParametersAmount, TypeNotSupported, SceneNotFound,
      ClipboardCleared;

  static inline Ref<DevConsole> Instance;
  // Pairs of a command word and its command, in the order of registration.
  static inline List<std::pair<std::string, ConsoleCommandRef>> Commands;

  Ref<Canvas> _consoleCanvas;
  Ref<ScrollView> _scrollRect;
  Ref<Label> _consoleText;
  Ref<Button> _togleButton;
  Ref<TextInput> _consoleInput;
  // A history of typed commands. It stays empty at present, since nothing calls StoreCommandInTheClipboard.
  int _clipboardSize = 10;
  List<std::string> _clipboard;
  int _clipboardIndexer = 0, _clipboardCursor = 0;

  static ConsoleCommand* Find(const std::string& word);
  static void AddCommandsToConsole(const std::string& name, ConsoleCommandRef command);
  static void AddStaticMessageToConsole(const std::string& msg);

  void CreateCommands();
  void OnSend();
  void ParseInput(const std::string& input);
  void AddMessageToConsole(const std::string& msg);
  void OnTogle();  // closes the console
  void OpenColsole() { _consoleCanvas->SetEnabled(true); }
  void StoreCommandInTheClipboard(const std::string& command);

  void OnCreated() override;
  void OnStart() override;
  void OnFrame() override;  // the Tab key opens and closes the console

 private:
  Routine ScrollDown();
};

}  // namespace Console
