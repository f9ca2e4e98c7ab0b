using Rollendra.Engine.Graphics;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Helpers of the level editor that other parts of the game use too.</summary>
public static class BuilderUtils
{
    private const int CheckerSize = 512;
    private const string MoveQuestion = "Selected file does not reside in the level directory. "
        + "In order to use the file in the level, we need to move it. Do you want to move the file ?";

    /// <summary>Whether the editor can be used on this device. It needs a mouse and a keyboard.</summary>
    public static bool IsAvailable => !Application.IsHandheld && !OperatingSystem.IsBrowser();

    /// <summary>Returns a file's path relative to the folder of a level or block, or null if it's outside and isn't copied.</summary>
    /// <param name="interactive">If set, asks the user whether to copy a file from outside into the folder.</param>
    /// <param name="shadowExtension">Extra extension for the copy, such as ".bytes" in "horn.ogg.bytes".</param>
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

    /// <summary>Copies a file into a folder and returns the copy's name. If that fails, shows the reason and returns null.</summary>
    /// <param name="extraExtension">Appended to the copy's name, unless the name already ends with it.</param>
    private static async Task<string?> CopyInto(string folder, string file, string? extraExtension)
    {
        var wantedName = Path.GetFileName(file);
        if (extraExtension is not null && Path.GetExtension(wantedName) != extraExtension) wantedName += extraExtension;

        // The level must also work on systems that allow fewer characters in file names, or that ignore upper and lower case.
        var takenNames =
            Directory.EnumerateFileSystemEntries(folder).Select(entry => Path.GetFileName(entry)).ToHashSet(NameComparer.Instance);
        var name = Utils.ToFileName(wantedName, otherwise: "File");

        // If the name had to be changed anyway, choose a free one. Otherwise, the user is told below that the file already exists.
        if (name != wantedName) name = FreeFileName(takenNames, name);
        if (takenNames.Contains(name))
        {
            await DialogUiManager.Instance.WarningAsync("File already exist in level directory.");
            return null;
        }

        var isCopied = DialogUiManager.CheckError("Cannot copy file", () => File.Copy(file, Path.Combine(folder, name)));
        return isCopied ? name : null;
    }

    private static string FreeFileName(HashSet<string> takenNames, string name)
    {
        var extension = Path.GetExtension(name);
        return Utils.AlternativeName(other => takenNames.Contains(other + extension), Path.GetFileNameWithoutExtension(name)) + extension;
    }

    /// <summary>Creates a texture of four squares. The primary colour is at the lower right and the upper left.</summary>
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

    /// <summary>Creates a texture of four squares in white and the given colour.</summary>
    public static Texture2D GenerateCheckerTexture(Color color, bool invert) =>
        invert ? GenerateCheckerTexture(Color.White, color) : GenerateCheckerTexture(color, Color.White);
}
