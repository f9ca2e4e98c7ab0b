using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Lets a card fill the height of its page, up to a maximum height.</summary>
public sealed class CardFitter : Component
{
    private const float MaxHeight = 800;

    /// <summary>The rectangle whose height is measured. Normally the card's own.</summary>
    public RectTransform? rectTransform;
    public LayoutElement? layoutElement;

    protected override void Update()
    {
        // The layout system ignores negative values.
        const float unset = -1;
        if (rectTransform is not { } rect || layoutElement is not { } card) return;

        // Request the maximum height once the card has reached it. If the page then shrinks the card, fill the page again.
        var isMaxHeightReached = rect.Size.y >= MaxHeight;
        card.PreferredHeight = isMaxHeightReached ? MaxHeight : unset;
        card.FlexibleHeight = isMaxHeightReached ? unset : 1;
    }
}
