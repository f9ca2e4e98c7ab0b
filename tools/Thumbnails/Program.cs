using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Tools.Thumbnails;
using SDL;

// Takes the pictures of all built-in levels: dotnet run --project tools/Thumbnails [LEVEL...]
if (!Directory.Exists("assets"))
{
    Console.Error.WriteLine("Run this from the repository's root folder.");
    return 1;
}

// Writes to the assets in the repository instead of a build's copies, and keeps the user's own settings out of the pictures.
Environment.SetEnvironmentVariable("ROLLENDRA_ASSETS", "assets");
SDL3.SDL_SetHint("SDL_VIDEO_DRIVER", "offscreen");
SDL3.SDL_SetHint("SDL_AUDIO_DRIVER", "dummy");
var data = Directory.CreateTempSubdirectory("rollendra");
Application.UseDataFolder(data.FullName);

using var app = new GameApp(new AppOptions());
Subsystems.Register();
Photographer.Wanted = args;
TemplateRegistry.Register(Photographer.Template, Photographer.Make);
SceneManager.Register(LevelScene.Name, () =>
{
    LevelScene.Build();
    var game = SceneManager.Find<GameManager>()!;
    game.raceManager = game.arenaManager = Photographer.Template;
});
SceneManager.Load(StartScene.Name);
var result = app.Run();
data.Delete(recursive: true);
return result;
