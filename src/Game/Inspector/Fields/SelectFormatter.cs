namespace Rollendra.Game.Inspector;

/// <summary>Returns the text that the inspector's pickers show for a value.</summary>
public static class SelectFormatter
{
    public static string Formate(object? value) => $"{value}";
}
