using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The last page before an arena: who plays, in which mode, and for how long.</summary>
public sealed class ArenaLevelDetail : DetailPage, IView
{
    void IView.Build() => BuildAround(above: null, View<ArenaPlayerSettings>());

    protected override void Play() => LevelLoader.Instance.LoadLevel(new GameplaySettings(campaign, level, Context.Settings.ArenaPlayers));
}
