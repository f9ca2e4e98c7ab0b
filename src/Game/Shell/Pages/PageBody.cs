using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Centres the content of a page below the breadcrumbs, and limits its width.</summary>
public sealed class PageBody : Component
{
    private const float MaxWidth = 2336;

    private RectTransform content = null!;

    /// <param name="bottom">Height of the free area below the content.</param>
    public static PageBody Around(LayoutGroup content, float bottom = GameNavigation.Top)
    {
        var body = Widgets.Element<PageBody>().Fill(Space.Page, bottom, Space.Page, GameNavigation.Top);
        body.content = body.Add(content).At(Corner.Center, 0, 0, MaxWidth, 0).FittingContent(width: false).Rect;
        return body;
    }

    protected override void OnEnable() => OnRectChanged();

    protected override void OnRectChanged() => content.SizeDelta = content.SizeDelta.SetX(MathF.Min(MaxWidth, this.Rect().Size.x));
}
