using Rollendra.Engine.Graphics;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Helpers of the level editor that other parts of the game use too.</summary>
public static class BuilderUtils
{
    private const int CheckerSize = 512;
    private const string MoveQuestion = "Selected file does not reside in the level directory. "
        + "In order to use the file in the level, we need to move it. Do you want to move the file ?";

    /// <summary>Whether the editor can be used on this device: it needs a mouse and a keyboard.</summary>
    public static bool IsAvailable => !Application.IsHandheld && !OperatingSystem.IsBrowser();

    /// <summary>Returns a file's path within the folder of a level or block; null if it lies elsewhere and isn't copied there.</summary>
    /// <param name="interactive">Offers to copy a file that lies outside.</param>
    /// <param name="shadowExtension">Is appended to the copy's name, unless the name already ends with it.</param>
    public static async Task<string?> EnsureLocalPath(string? path, string? root, bool interactive, string? shadowExtension = null)
    {
        if (string.IsNullOrEmpty(path) || string.IsNullOrEmpty(root)) return null;

        var file = path.NormalizePath();
        var folder = Path.TrimEndingDirectorySeparator(root.NormalizePath());
        var isInFolder = file.IsSubPathOf(folder) && !SafePath.LeadsThroughLink(folder, file);
        if (isInFolder) return file[(folder.Length + 1)..].Replace('\\', '/');

        var mayCopy = interactive && await DialogUiManager.Instance.YesNoAsync(GoogleIcons.warning, "Warning", MoveQuestion);
        return mayCopy ? await CopyInto(folder, file, shadowExtension) : null;
    }

    /// <summary>Returns the copy's name. If the file can't be copied, tells the user why and returns null.</summary>
    private static async Task<string?> CopyInto(string folder, string file, string? shadowExtension)
    {
        var wantedName = Path.GetFileName(file);
        if (Path.GetExtension(wantedName) != shadowExtension) wantedName += shadowExtension;

        // The level may be copied to a system that allows fewer file names, or that doesn't distinguish upper and lower case.
        var takenNames =
            Directory.EnumerateFileSystemEntries(folder).Select(entry => Path.GetFileName(entry)).ToHashSet(NameComparer.Instance);
        var name = Utils.ToFileName(wantedName, otherwise: "File");
        if (name != wantedName) name = FreeFileName(takenNames, name);
        if (takenNames.Contains(name))
        {
            await DialogUiManager.Instance.WarningAsync("File already exist in level directory.");
            return null;
        }

        return DialogUiManager.CheckError("Cannot copy file", () => File.Copy(file, Path.Combine(folder, name))) ? name : null;
    }

    private static string FreeFileName(HashSet<string> takenNames, string name)
    {
        var extension = Path.GetExtension(name);
        return Utils.AlternativeName(other => takenNames.Contains(other + extension), Path.GetFileNameWithoutExtension(name)) + extension;
    }

    /// <summary>Four squares, with the first colour at the lower right and the upper left.</summary>
    public static Texture2D GenerateCheckerTexture(Color primary, Color secondary)
    {
        var texture = new Texture2D(CheckerSize, CheckerSize, TextureFormat.RGB24, mipMaps: true) { FilterMode = FilterMode.Trilinear };
        for (var y = 0; y < CheckerSize; y++)
        {
            for (var x = 0; x < CheckerSize; x++)
            {
                var isLeft = x < CheckerSize / 2;
                var isLower = y < CheckerSize / 2;
                texture.SetPixel(x, y, isLeft != isLower ? primary : secondary);
            }
        }

        texture.Apply();
        return texture;
    }

    /// <summary>Four squares in a colour and white.</summary>
    public static Texture2D GenerateCheckerTexture(Color color, bool invert) =>
        invert ? GenerateCheckerTexture(Color.White, color) : GenerateCheckerTexture(color, Color.White);
}
