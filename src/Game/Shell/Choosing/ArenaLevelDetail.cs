using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The page of an arena level. Shows the match settings and starts the match.</summary>
public sealed class ArenaLevelDetail : DetailPage, IView
{
    void IView.Build() => BuildPage(above: null, View<ArenaPlayerSettings>());

    protected override void Play() => LevelLoader.Instance.LoadLevel(new GameplaySettings(campaign, level, Context.Settings.ArenaPlayers));
}
