using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Panel for selecting the players to watch in a replay: one player, or several in split screen or a shared view.</summary>
public sealed class PlayerSelection : Component, IView
{
    private ListView<Player> players = null!;
    private ToggleButton enableMultipleCameras = null!;
    private ToggleButton enableSharedCameras = null!;

    public event Action<(List<Player> Players, bool Shared)>? OnSelectionChanged;

    void IView.Build()
    {
        var list = ListView.AddTo(Column(gap: Space.Tiny), ReplayListItemFormatter.MakeRow);
        players = list.As<Player>();
        players.Values.OnValueChanged += _ => RaiseSelectionChanged();
        this.WithBackground(UiTheme.Current.Panel, Style.PanelRadius).AsColumn(gap: Space.Medium,
            list,
            enableMultipleCameras = Option("SEVERAL").WhenClicked(ToggleMultipleSelection),
            enableSharedCameras = Option("SHARED VIEW").WhenClicked(RaiseSelectionChanged)).Padded(Space.Medium);
    }

    private static ToggleButton Option(string text) =>
        Toggle(GoogleIcons.check_box_outline_blank, GoogleIcons.check_box, radius: Style.SmallButtonRadius).Sized(height: 72).With(toggle =>
        {
            toggle.Text = text;
            toggle.TextLabel!.Styled(Style.Caption);
            toggle.GetComponent<Engine.Ui.RowLayout>()!.Aligned(Corner.Left);
        });

    /// <summary>Fills the list and selects the first player. Hides the panel if there is only one.</summary>
    public void SetPlayers(IEnumerable<Player> slots)
    {
        var all = slots.ToList();
        players.List.Value = all.OrderByDescending(player => player.Slot);
        players.Value.Value = all[0];
        SceneObject.Active = all.Count > 1;
        RaiseSelectionChanged();
    }

    /// <summary>Called when the option for watching several players was changed.</summary>
    private void ToggleMultipleSelection()
    {
        players.AllowMultiple = enableMultipleCameras.Value;
        if (players.AllowMultiple) return;

        // Keep only the player who was selected last.
        var lastSelected = players.Values.Value.Last();
        players.Value.Value = lastSelected;
        RaiseSelectionChanged();
    }

    private void RaiseSelectionChanged() => OnSelectionChanged?.Invoke(([.. players.Values.Value], enableSharedCameras.Value));
}
