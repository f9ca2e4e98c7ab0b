/*
 * Holds fixed pairs of button colours, and Apply copies one pair into a button's off and on
 * colours, so showing another look takes another call.
 */
namespace Rollendra.Game.Ui;

/// <summary>The colours of a button's background and text. They are swapped while it's pressed, except for <see cref="White"/>.</summary>
public sealed record ButtonLook(Color Background, Color Foreground)
{
    public static readonly ButtonLook White = new(Style.Paper, Style.OnPaper);
    public static readonly ButtonLook Confirm = new(Style.Confirm, Color.White);
    public static readonly ButtonLook Delete = new(Style.AlertRed, Color.White);
    public static readonly ButtonLook Neutral = new(Color.White, Style.Neutral);
    public static readonly ButtonLook Dark = new(Style.Ink2, Style.Text);
    public static readonly ButtonLook Danger = new(Style.Ink2, Style.DangerText);

    public static readonly ButtonLook EditorYes = new(Style.Focus, Color.Black);
    public static readonly ButtonLook EditorNo = new(Color.White, Color.Black);

    public void Apply(OldButton button)
    {
        button.BackgroundOff = Background;
        button.ForegroundOff = Foreground;
        // Records compare by value, so a look with the same two colours counts as White too. The
        // button's on colours then stay as they were.
        if (this == White) return;
        // Confirm, for example, turns from white on blue to blue on white.
        button.BackgroundOn = Foreground;
        button.ForegroundOn = Background;
    }
}
