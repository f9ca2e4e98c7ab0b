using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Scripting;
using Rollendra.Game.Shell;
using Rollendra.Game.Templates;

namespace Rollendra.Game;

/// <summary>Registers all scenes and templates, so that they can be built by name. Each subsystem lists its own.</summary>
public static class Subsystems
{
    /// <summary>May be called again, to restore the game's own scenes after some were replaced.</summary>
    public static void Register()
    {
        ParticleSystem.MayGrow = static (system, wanted) => LevelBudget.Current.TryChangeReservation(system, BudgetKind.Particles, wanted);
        AllTemplates.Register();
        ShellSubsystem.Register();
        RaceSubsystem.Register();
        EditorSubsystem.Register();
        ScriptingSubsystem.Register();
    }
}
