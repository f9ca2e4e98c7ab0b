/*
 * Starts a level by name without going through the menus, for play or for editing. Build and Add
 * only create the component; Awake finds the campaign and level, gathers players and replay
 * options into settings and hands these to the level loader.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Tools.Galleries;

/// <summary>Jumps straight into a level, or opens it in the editor.</summary>
public sealed class LevelTest : Component
{
    public int players = 1;
    public ReplaySettingsType replay;
    public string? replayFile;
    public bool builder;

    public string CampaignName { get; set; } = "Colors";

    public string LevelName { get; set; } = "Blue A";

    public static void Build() => Add().players = 2;

    public static LevelTest Add() => new SceneObject("Level Test").AddComponent<LevelTest>();

    protected override void Awake()
    {
        // Without the loaded dependencies there is no catalogue to search, so the component does
        // nothing.
        if (!LoadDependencies.Loaded) return;

        var catalogue = Context.Instance.LevelManager;
        var campaign = catalogue.GetCampaign(CampaignName);
        // A missing level ends in an exception that names both parts, before anything is loaded.
        var level = catalogue.GetCampaignLevel(campaign, LevelName)?.Level
            ?? throw new InvalidOperationException($"There is no level [{CampaignName}/{LevelName}].");

        // Takes at most as many players as there are defaults, even if a larger number is asked
        // for.
        var settings = new GameplaySettings(campaign!, level, [.. Player.Defaults.Take(players)], new ReplaySettings(replay, replayFile));
        if (builder) LevelLoader.Instance.LoadBuilder(settings);
        else LevelLoader.Instance.LoadLevel(settings);
    }
}
