using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Centres a page's content below the frame: as high as it needs to be, but no wider than the eye takes in at once.</summary>
public sealed class PageBody : Component
{
    private const float MaxWidth = 2336;

    private RectTransform content = null!;

    /// <param name="bottom">The height that stays free below the content.</param>
    public static PageBody Around(LayoutGroup content, float bottom = GameNavigation.Top)
    {
        var body = Widgets.Element<PageBody>().Fill(Space.Page, bottom, Space.Page, GameNavigation.Top);
        body.content = body.Add(content).At(Corner.Center, 0, 0, MaxWidth, 0).FittingContent(width: false).Rect;
        return body;
    }

    protected override void OnEnable() => OnRectChanged();

    protected override void OnRectChanged() => content.SizeDelta = content.SizeDelta.SetX(MathF.Min(MaxWidth, this.Rect().Size.x));
}
