using System.Security.Cryptography;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>Creates an id that never changes on one machine, but reveals nothing about it.</summary>
internal static class DeviceIdentity
{
    private const int IdLength = 32;

    private static string? value;

    public static string Value => value ??= Make();

    private static string Make()
    {
        var machine = MachineId();
        if (machine == null) return FindOrCreateRandomId();
        var hash = SHA256.HashData(Encoding.UTF8.GetBytes("Rollendra" + machine));
        return Convert.ToHexStringLower(hash)[..IdLength];
    }

    private static string? MachineId()
    {
        try
        {
            const string key = @"HKEY_LOCAL_MACHINE\SOFTWARE\Microsoft\Cryptography";
            if (OperatingSystem.IsWindows()) return Microsoft.Win32.Registry.GetValue(key, "MachineGuid", null) as string;
            foreach (var file in new[] { "/etc/machine-id", "/var/lib/dbus/machine-id" })
                if (File.Exists(file) && File.ReadAllText(file).Trim() is { Length: > 0 } id) return id;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or System.Security.SecurityException)
        {
            // Use a random id instead.
        }

        return null;
    }

    /// <summary>
    /// The id is stored outside the data folder, because saves are encrypted with it. If clearing all data changed the id, copies of old
    /// saves would be unreadable.
    /// </summary>
    private static string FindOrCreateRandomId()
    {
        var folder = Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData, Environment.SpecialFolderOption.DoNotVerify);
        var file = Path.Combine(folder, "rollendra-device");
        if (File.Exists(file) && File.ReadAllText(file).Trim() is { Length: IdLength } storedId) return storedId;

        var newId = RandomNumberGenerator.GetHexString(IdLength, lowercase: true);
        SafeFile.Write(file, newId);
        return newId;
    }
}
