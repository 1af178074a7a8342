#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

namespace Console {

// A command of the developers' console. Each derived class has a function CreateCommand, which creates the command and
// adds it to the console.
class ConsoleCommand : public std::enable_shared_from_this<ConsoleCommand> {
 public:
  using Words = List<std::string>;  // the words of the typed line, beginning with the command

  // `Command` is the word that the developer types. The command "help" prints the other texts.
  std::string Name, Command, Description, Help, Example;

  virtual ~ConsoleCommand() = default;
  virtual void RunCommand(const Words& data) = 0;
  void AddCommandToConsole();

 protected:
  static void PrintLine(const std::string& line);
};

class CommandHelp : public ConsoleCommand {
 public:
  CommandHelp();
  static void CreateCommand();
  void RunCommand(const Words& data) override;
};

class CommandGetKeyValue : public ConsoleCommand {
 public:
  CommandGetKeyValue();
  static void CreateCommand();
  void RunCommand(const Words& data) override;
};

class CommandNetRequest : public ConsoleCommand {
 public:
  CommandNetRequest();
  static void CreateCommand();
  void RunCommand(const Words& data) override;
};

class CommandLoadScene : public ConsoleCommand {
 public:
  CommandLoadScene();
  static void CreateCommand();
  void RunCommand(const Words& data) override;
};

class CommandSceneList : public ConsoleCommand {
 public:
  CommandSceneList();
  static void CreateCommand();
  void RunCommand(const Words& data) override;
};

class CommandClientGeneral : public ConsoleCommand {
 public:
  CommandClientGeneral();
  static void CreateCommand();
  void RunCommand(const Words& data) override;
};

class CommandClearConsole : public ConsoleCommand {
 public:
  Ref<Label> ConsoleTextRef;
  std::string ConsoleStartingInfo;

  CommandClearConsole();
  static std::shared_ptr<CommandClearConsole> CreateCommand();
  void RunCommand(const Words& data) override;
};

}  // namespace Console
