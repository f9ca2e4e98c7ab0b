using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Lets a card grow with its page, but only up to a height at which it still looks like a card.</summary>
public sealed class CardFitter : Component
{
    private const float MaxHeight = 800;

    /// <summary>The rectangle that is measured.</summary>
    public RectTransform? rectTransform;
    public LayoutElement? layoutElement;

    protected override void Update()
    {
        if (rectTransform is not { } measured || layoutElement is not { } card) return;

        // -1 sets no height, so that the card fills the free height of its page.
        var isFull = measured.Size.y >= MaxHeight;
        card.PreferredHeight = isFull ? MaxHeight : -1;
        card.FlexibleHeight = isFull ? -1 : 1;
    }
}
