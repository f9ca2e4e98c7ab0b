// Hands the command-line arguments to the launcher, whose result becomes the exit code.
return Rollendra.Game.Shell.Launcher.Run(args);
