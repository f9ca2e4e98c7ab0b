using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Scenes;
using Rollendra.Game.Tests.Shell;

namespace Rollendra.Game.Tests.Editor;

/// <summary>The level editor without a window, in a data folder of its own, on a new level or the copy of another.</summary>
internal sealed class EditorRun : IDisposable
{
    private const string DependenciesOnly = "Nothing";

    private readonly DirectoryInfo data = Directory.CreateTempSubdirectory("rollendra");
    private readonly GameRun run;

    /// <param name="levelFolder">The level to open, in a copy of its campaign. If null, a new level is opened.</param>
    public EditorRun(string? levelFolder = null)
    {
        if (levelFolder is not null)
        {
            // Leaves out file lists, which only the game's own campaigns have.
            var copy = Path.Combine(data.FullName, "Campaigns", "Copy");
            Utils.CopyDirectory(Path.GetDirectoryName(levelFolder)!, copy, file => !file.Name.StartsWith("_meta"));
        }

        // The game must be set up before a level can be chosen.
        run = new GameRun(data.FullName, "--scene", DependenciesOnly);
        SceneManager.Register(DependenciesOnly, static () => { });
        if (!run.RunTo(DependenciesOnly)) throw new InvalidOperationException("The game did not start.");

        var catalogue = Context.Instance.LevelManager;
        Rollendra.Game.Race.LevelSession.Settings.Level = levelFolder is null
            ? catalogue.CreateLevel(catalogue.MiscCampaign).Level
            : catalogue.GetCampaignLevel(catalogue.GetCampaign("Copy"), Path.GetFileName(levelFolder))!.Level;
        Rollendra.Game.Shell.LevelLoader.Instance.LoadEditor();
        if (!Host.StepUntil(() => SceneManager.Active.Name == BuilderScene.Name, 20))
            throw new InvalidOperationException("No editor opened.");
        Host.Step(1);
        Builder.OnMessage += (_, title, message) => Messages.Add($"{title}: {message}");
    }

    public HeadlessHost Host => run.Host;

    public BuilderManager Builder => BuilderManager.Instance;

    public SceneObject? Selected => Builder.SelectedPrefab.Value;

    public List<string> Messages { get; } = [];

    /// <summary>The file with the level's own blocks.</summary>
    public string BlockFile => Path.Combine(Builder.Level!.Path!, "block.json");

    public SceneObject Find(string name) => Builder.AllPrefabs.First(block => block.Name == name);

    public SceneObject Select(string name) => Builder.SelectedPrefab.Value = Find(name);

    /// <summary>Places a block in the same way as a click on its card.</summary>
    public SceneObject Place(string id, string? name = null)
    {
        var block = Builder.PrefabProvider.CreatePrefabFromId(id, placeholder: false).SceneObject;
        block.Name = name ?? block.Name;
        Builder.PlaceGameObject(block, duplicate: false);
        return block;
    }

    public static IBlockAttribute Attribute(SceneObject block, string key) =>
        block.GetComponents<BlockFragment>().SelectMany(fragment => fragment.ListAttributes()).First(entry => entry.Key == key).Value;

    public void Choose(string card, string option) =>
        Builder.PrefabProvider.AvailablePrefabCards.First(data => data.Key == card).Options.First(entry => entry.Text == option).Action();

    /// <summary>Holds all keys down in their order, and lets go.</summary>
    public void Press(params KeyCode[] keys)
    {
        foreach (var key in keys) Keyboard.Press(key);
        Host.Step();
        foreach (var key in keys) Keyboard.Release(key);
        Host.Step();
    }

    public void Click(Vector3 point, MouseButton button = MouseButton.Left) =>
        Drag(Builder.tools.Camera.ScreenPoint(point), default, button);

    public void Drag(Vector2 from, Vector2 movement, MouseButton button = MouseButton.Left)
    {
        Mouse.MoveTo(from);
        Mouse.Press(button);
        Host.Step();
        Mouse.MoveTo(from + movement);
        Host.Step();
        Mouse.Release(button);
        Host.Step();
    }

    public void SaveAndReopen()
    {
        Builder.SaveLevel();
        Context.Instance.LevelManager.Reload();
        Builder.Reload();
    }

    public void Dispose()
    {
        run.Dispose();
        SceneManager.Unregister(DependenciesOnly);
        data.Delete(recursive: true);
    }
}
