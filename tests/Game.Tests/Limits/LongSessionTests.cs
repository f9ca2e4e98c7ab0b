using System.Runtime.CompilerServices;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Shell.Menu;
using Xunit;

namespace Rollendra.Game.Tests.Limits;

/// <summary>What is no longer in use must not stay in memory, or it would pile up during an evening of play.</summary>
public sealed class LongSessionTests : MenuTest
{
    public LongSessionTests() => StartInMenu();

    private static List<GameEntity> Balls => GameManager.Instance!.GameplayManager!.Players;

    [Fact]
    public void Leaving_a_race_frees_its_memory()
    {
        Click("CONTINUE");
        Await(LevelScene.Name);
        Assert.True(Host.StepUntil(() => Balls is [{ Controllable: true }], 10));

        // A ball that rolls and breaks creates more objects.
        Act(() => SimulatedPlayer.Take(Balls[0], SimulatedPlayer.Skill.Good, Lines.Read("Blue A"), seed: 1));
        Host.Step(3);
        Act(() => Balls[0].Kill(default));
        Host.Step(1);
        var race = Watch(() => SceneManager.FindAll<Transform>(includeInactive: true));

        User.Press(Engine.Input.KeyCode.Escape);
        Click("MENU");
        Await(MenuScene.Name);
        Host.Step(3);
        Assert.Empty(Lingering(race));
    }

    [Fact]
    public void Removing_a_player_in_the_menu_frees_the_ball()
    {
        Click("P2");
        var balls = Watch(() => Balls);

        Click("P2");
        Host.Step(3);
        Assert.Empty(Lingering(balls));
    }

    [Fact]
    public void The_editors_panels_are_freed_on_leaving_and_its_materials_on_returning()
    {
        var catalogue = Context.Instance.LevelManager;
        LevelSession.Settings.Level = catalogue.CreateLevel(catalogue.MiscCampaign).Level;
        Click("BUILD");
        Await(BuilderScene.Name);
        var materials = Watch(() => [BuilderManager.Instance.ResourceManager.MaterialProvider]);
        var panels = Watch(() => [BuilderUi.Instance!]);

        Act(() => BuilderManager.Instance.SaveLevel());
        LevelLoader.Instance.LoadVisualScripting(Data.Path, null);
        Await(ScriptingScene.Name);
        Assert.Empty(Lingering(panels));

        LevelLoader.Instance.LoadEditor();
        Await(BuilderScene.Name);
        Assert.Empty(Lingering(materials));
    }

    /// <summary>Runs in a stack frame of its own, so that no local variable of the test keeps an object alive.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Act(Action action) => action();

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static List<WeakReference> Watch(Func<IEnumerable<object>> things) => [.. things().Select(thing => new WeakReference(thing))];

    /// <summary>All that is still in memory, except for objects in a scene.</summary>
    private static List<string?> Lingering(List<WeakReference> watched)
    {
        GC.Collect();
        return [.. watched.Select(weak => weak.Target).Where(thing => thing is not (null or EngineObject { IsAlive: true }))
            .Select(thing => thing!.ToString())];
    }
}
