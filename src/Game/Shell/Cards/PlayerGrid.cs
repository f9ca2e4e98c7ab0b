using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A row with a card for each player slot. Unused slots have an empty card.</summary>
public sealed class PlayerGrid : Component, IView, IUiBinding<IEnumerable<Player?>>
{
    public CardFormatter[] formatters = [];

    private readonly List<ColorCard> cards = [];
    private List<Player?> value = [];

    public event Action<int>? OnCardClicked;

    /// <summary>Never raised: the grid only shows the players.</summary>
    public event Action<IEnumerable<Player?>> OnValueChanged
    {
        add { }
        remove { }
    }

    public IEnumerable<Player?> Value
    {
        get => [.. value];
        set
        {
            this.value = [.. value];
            Refresh();
        }
    }

    void IView.Build() => this.AsRow(gap: Space.Small);

    /// <summary>Updates the cards. Recreates them only if their number has changed, so that a pressed card keeps the focus.</summary>
    public void Refresh()
    {
        if (cards.Count != value.Count) MakeCards();
        foreach (var (card, player) in cards.Zip(value))
        {
            // Keys and gamepads skip empty cards, since pressing them has no visible effect.
            card.Navigable = player is not null;
            foreach (var formatter in formatters)
            {
                if (player is null) formatter.EmptyCard(card);
                else formatter.PopulateCard(player, card);
            }
        }
    }

    private void MakeCards()
    {
        Transform.DestroyChildren();
        cards.Clear();
        foreach (var index in Enumerable.Range(0, value.Count))
            cards.Add(this.Add(View<ColorCard>().Stretching().Sized(flexibleHeight: 1).WhenClicked(() => OnCardClicked?.Invoke(index))));
    }
}
