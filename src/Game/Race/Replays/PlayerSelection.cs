using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Whom the viewer of a replay follows: one player, several side by side, or several in one view.</summary>
public sealed class PlayerSelection : Component, IView
{
    private ListView<Player> players = null!;
    private ToggleButton enableMultipleCameras = null!;
    private ToggleButton enableSharedCameras = null!;

    public event Action<(List<Player> Players, bool Shared)>? OnSelectionChanged;

    void IView.Build()
    {
        var list = ListView.On(Column(gap: Space.Tiny), ReplayListItemFormatter.MakeRow);
        players = list.As<Player>();
        players.Values.OnValueChanged += _ => Announce();
        this.WithBackground(UiTheme.Current.Panel, Style.PanelRadius).AsColumn(gap: Space.Medium,
            list,
            enableMultipleCameras = Option("SEVERAL").WhenClicked(SwitchSeveral),
            enableSharedCameras = Option("SHARED VIEW").WhenClicked(Announce)).Padded(Space.Medium);
    }

    private static ToggleButton Option(string text) =>
        Toggle(GoogleIcons.check_box_outline_blank, GoogleIcons.check_box, radius: Style.SmallButtonRadius).Sized(height: 72).With(toggle =>
        {
            toggle.Text = text;
            toggle.TextLabel!.Styled(Style.Caption);
            toggle.GetComponent<Engine.Ui.RowLayout>()!.Aligned(Corner.Left);
        });

    /// <summary>Selects the first player to begin with. If there is only one, the selection is hidden.</summary>
    public void SetPlayers(IEnumerable<Player> slots)
    {
        var all = slots.ToList();
        players.List.Value = all.OrderByDescending(player => player.Slot);
        players.Value.Value = all[0];
        SceneObject.Active = all.Count > 1;
        Announce();
    }

    private void SwitchSeveral()
    {
        players.AllowMultiple = enableMultipleCameras.Value;
        if (players.AllowMultiple) return;

        // Of several players, only the one who was chosen last stays.
        players.Value.Value = players.Values.Value.Last();
        Announce();
    }

    private void Announce() => OnSelectionChanged?.Invoke(([.. players.Values.Value], enableSharedCameras.Value));
}
