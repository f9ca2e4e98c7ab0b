using Rollendra.Game.Shell;
using Rollendra.Tools.Galleries;

// Shows what the engine and the widgets can do: dotnet run --project tools/Gallery [--scene NAME]
return Launcher.Run(["--scene", "Gallery", .. args], GalleryScenes.Register);
