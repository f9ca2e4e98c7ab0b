/*
 * Draws one palette entry and keeps the thumbnails of all cards in a static cache. Build() must
 * run first, because the setters use its widgets; PrefabGrid then reuses a card by assigning
 * Prefab, ShowText and ShowBounds. Assigning Prefab shows the cached thumbnail, or none. In each
 * frame the grid checks LacksPicture and calls FetchPicture() for a card in view, which fills the
 * cache. ClearCache() makes the grid render thumbnails anew.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>A card of the palette, which represents a block or group. Shows its thumbnail, its name, status icons and a menu.</summary>
public sealed class PrefabCard : Button, IView
{
    private const float BarHeight = 40;
    private const float MarkSize = 28;

    /// <summary>Minimum size of a thumbnail, in pixels. Thumbnails aren't rendered again when the user enlarges the cards.</summary>
    private const int MinPictureSize = 256;

    /// <summary>Thumbnails by card id. The value is null while a thumbnail is being rendered, or if that failed.</summary>
    private static readonly Dictionary<string, Texture2D?> pictures = [];

    /// <summary>
    /// Read only when FetchPicture() starts a render, so a change reaches existing thumbnails only
    /// after ClearCache().
    /// </summary>
    public bool ShowBounds = true;

    private Image Image = null!;
    private Shape textContainer = null!;
    private Label text = null!;
    private Label resources = null!;
    private Label hidden = null!;
    private Label favorite = null!;
    private Label global = null!;
    private Shape frame = null!;
    private OptionsButton options = null!;

    public event Action<string>? OnPrefabSelected;

    public PrefabCardData Prefab
    {
        get;
        set
        {
            // Set this first, because ShowPicture() below reads the key from Prefab.
            field = value;
            text.Text = value.Name.ToUpperInvariant();
            resources.SceneObject.Active = value.CustomResource;
            hidden.SceneObject.Active = value.Hidden;
            favorite.SceneObject.Active = value.Favorite;
            global.SceneObject.Active = value.BlockSource == BlockSourceType.Global;
            options.Actions = value.Options;
            ShowPicture();
        }
    }

    public bool ShowText
    {
        set
        {
            textContainer.SceneObject.Active = value;

            // The thumbnail may overlap the name, because it has a transparent margin.
            var inset = value ? BarHeight / 4 : 0;
            // With the bar, the insets are 10 at the sides and 20 at the bottom, so the picture
            // reaches 20 into the bar, which is 40 high.
            Image.Fill(left: inset, bottom: 2 * inset, right: inset);
        }
    }

    /// <summary>
    /// Tests for the key, not the value: a null entry counts as present, so a failed thumbnail
    /// isn't requested again until ClearCache().
    /// </summary>
    public bool LacksPicture => !pictures.ContainsKey(Prefab.Key);

    public static void ClearCache()
    {
        foreach (var picture in pictures.Values) DestroyLater(picture);
        pictures.Clear();
    }

    public async Task FetchPicture()
    {
        var id = Prefab.Key;
        // A card 180 pixels wide gets a thumbnail of 256 pixels, one 300 pixels wide gets 300.
        var size = Math.Max((int)Neighbours.PixelAreaOf(Image.Rect).Size.x, MinPictureSize);
        // Add the entry before waiting. Otherwise, LacksPicture would stay true and the grid would
        // start the same render again in the next frame.
        pictures[id] = null;
        pictures[id] = await SceneManager.Find<ScreenshotPrefab>()!.SnapScreenshot(id, size, size, ShowBounds, hideEditorGraphics: false);
        // The card may have been given another block during the wait, so this looks up its current
        // key, not id.
        ShowPicture();
    }

    void IView.Build()
    {
        var menu = Box(Color.Clear).Named("Card Options").At(Corner.BottomRight, 0, 0, 36, BarHeight).SceneObject.AddComponent<Button>();
        this.WithBackground(Style.Editor3, Style.EditorRadius).Holds(
            Image = Picture().Fill(),
            textContainer = Box(Style.Editor0.WithAlpha(Style.PanelOpacity), Style.EditorRadius).AcrossBottom(0, BarHeight).Holds(
                text = Text("", Style.EditorLabel).WithoutMarkup().Shrinking().Fill(left: 10, right: 28)),
            Row(gap: 4,
                favorite = MakeMark(GoogleIcons.star, Style.Focus),
                global = MakeMark(GoogleIcons.language, Color.White),
                resources = MakeMark(GoogleIcons.archive, Color.White),
                hidden = MakeMark(GoogleIcons.visibility_off, Color.White))
                .At(Corner.TopLeft, Space.Tiny, Space.Tiny, 0, 0).FittingContent(),
            frame = Box(Color.Clear, Style.EditorRadius).Fill(),
            menu.WithSound().Holds(Icon(GoogleIcons.more_vert, MarkSize).Fill()));
        GetComponent<Shape>()!.GradientTo = Style.Editor2;
        textContainer.RoundCorners = Corners.Bottom;
        // The frame covers the whole card, so it must not catch clicks meant for the button.
        frame.RaycastTarget = false;
        options = OptionsButton.Attach(menu);
        StateChanged += () => frame.Stroked(Style.Focus, State == SelectableState.Normal ? 0 : Style.Stroke);
        this.WithSound().WhenClickedOnce(() => OnPrefabSelected?.Invoke(Prefab.Key));
    }

    private static Label MakeMark(string icon, Color color) =>
        Icon(icon, MarkSize, color).Sized(MarkSize, MarkSize).With(mark => mark.OutlineWidth = 0.08f);

    private void ShowPicture()
    {
        Image.Texture = pictures.GetValueOrDefault(Prefab.Key);
        Image.Enabled = Image.Texture is not null;
    }
}
