using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Race;

/// <summary>A line of the results; without a time it reads "N/A".</summary>
public readonly record struct ResultLine(string Text, Color? Color, float? Time);

/// <summary>The panel at the end of a race: picture, times and medals.</summary>
public sealed class RaceResults : Component
{
    private const float LineHeight = 96;

    /// <summary>What the heading and the buttons leave of the screen.</summary>
    private static readonly Vector2 taken = new(160, 422);

    /// <summary>The template of a line.</summary>
    public string raceText = "";
    public RectTransform raceTextContainer = null!;
    public RectTransform panel = null!;
    public Medals medals = null!;
    public Shape colorStrip = null!;
    public Image thumbnail = null!;
    public CanvasGroup thumbnailGroup = null!;
    public Label icon = null!;
    public Label title = null!;

    private CanvasGroup group = null!;
    private Dialogs.HideShowAnimation? anim;

    public Color Color
    {
        set
        {
            (colorStrip.Color, colorStrip.LipColor) = (value, Ui.Style.DarkShadeOf(value));
            icon.Color = title.Color = Ui.Style.TextOn(value);
        }
    }

    protected override void Awake()
    {
        group = SceneObject.GetOrAddComponent<CanvasGroup>();
        group.Alpha = 0;
        group.BlocksRaycasts = false;
    }

    /// <summary>With a large interface there is less room for the panel.</summary>
    protected override void OnRectChanged()
    {
        var room = ((RectTransform)Transform).Size - taken;
        panel.LocalScale = Vector3.One * MathF.Min(1, MathF.Min(room.x / panel.Size.x, room.y / panel.Size.y));
    }

    public void ShowThumbnail(Texture? texture)
    {
        if (texture == null) return;
        texture!.WrapMode = TextureWrapMode.Clamp;
        (thumbnail.Texture, thumbnail.Color) = (texture, Color.White);
    }

    public void Show(List<ResultLine> lines)
    {
        var strip = colorStrip.Rect;
        SetHeadingAlpha(0);
        strip.Pivot = strip.Pivot.SetY(-1);
        anim = new Dialogs.HideShowAnimation((Sequence)Tween.Sequence()
            .Append(Tween.To(() => strip.Pivot.y, y => strip.Pivot = strip.Pivot.SetY(y), 0, 1.5f).Eased(Ease.OutExpo))
            .Insert(1, Tween.To(() => title.Color.a, SetHeadingAlpha, 1, 0.4f).Eased(Ease.OutQuad))
            .For(this));
        anim.Show(animate: true);

        (group.Alpha, group.BlocksRaycasts) = (1, true);
        foreach (var line in lines) AddLine(line.Text, line.Color, line.Time, 2);
        thumbnailGroup.Alpha = 0;
        thumbnailGroup.DoFade(1, 0.4f).Eased(Ease.OutQuad).Delayed(1).For(this);
    }

    private void SetHeadingAlpha(float alpha)
    {
        icon.Color = icon.Color.WithAlpha(alpha);
        title.Color = title.Color.WithAlpha(alpha);
    }

    public void AddLine(string text, Color? color, float? time, int precision)
    {
        var line = TemplateRegistry.Create(raceText, raceTextContainer).GetComponent<RaceText>()!;
        line.SceneObject.GetOrAddComponent<LayoutElement>().PreferredHeight = LineHeight;
        line.FirstText = text.ToUpperInvariant();
        line.SecondText = time?.ToString($"N{precision}") ?? "N/A";
        if (color is { } tint) line.IconColor = tint;
        else line.Icon = "";
        line.Show(animate: true);
    }

    /// <summary>From the best medal before the race to the best one after it.</summary>
    public void ShowMedals(MedalType prev, MedalType current) => medals.Show(prev, current);
}
