using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Templates;

try
{
    var options = StartOptions.Current = StartOptions.Read(args);
    Application.UseDataFolder(options.Data ?? Application.DataFolder);
    using var app = new GameApp(new AppOptions { Seconds = options.Seconds, PictureFile = options.Picture });
    AllTemplates.Register();
    AllScenes.Register();
    SceneManager.Load(StartScene.Name);
    return app.Run();
}
catch (StartException error)
{
    Console.Error.WriteLine(error.Message);
    return 1;
}
